#pragma once
#include "devtools/GameOption.h"

class Scenes;
class Scene;

/// Puts each page on the panel when one of its scenes has begun, and takes it away before that ends.
class CheatsService {
public:
    CheatsService(Scenes& scenes, All<GameOption> pages) : _scenes(scenes), _pages(std::move(pages)) {}
    void Initialize();
    /// In the order of their categories.
    std::vector<const OptionDefinition*> Options() const;
    Subject<> OnOptionsChanged;

private:
    void Begin(Scene& scene);
    void End(const Scene& scene);
    Scenes& _scenes;
    All<GameOption> _pages;
    Subscriptions _subscriptions;
};

/// The panel and all its pages, for the project's services.
void InstallCheats(Container& container);
