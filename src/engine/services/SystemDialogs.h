#pragma once
#include "engine/core/Task.h"

class Templates;
class World;
class Container;

/// What the machine itself asks: sign-in, permission, payment. It lies above everything of the game; while it is open
/// the game has no focus, and its time stands still, so that no countdown ends behind it.
class SystemDialogs {
public:
    virtual ~SystemDialogs() = default;
    /// The key of the text, what the buttons read, and what stands for {0}, {1} in the text. The number of the button
    /// that was chosen, or −1.
    virtual Task<int> Ask(std::string textKey, std::vector<std::string> buttons,
                          std::vector<std::string> values = {}) = 0;
    /// The practice shop: true if the player wants it.
    virtual Task<bool> Sell(std::string product, std::string price) = 0;
    /// A film of that length. `ended` hears whether it was watched to its end, before the game has its focus again.
    virtual Task<> PlayFilm(double seconds, std::function<void(bool isWatched)> ended) = 0;
};

/// Shows the templates "SystemDialog", "PracticeShop" and "FilmDialog".
class ShownDialogs final : public SystemDialogs {
public:
    ShownDialogs(World& world, Templates& templates, Container& services)
        : _world(world), _templates(templates), _services(services) {}
    Task<int> Ask(std::string textKey, std::vector<std::string> buttons, std::vector<std::string> values) override;
    Task<bool> Sell(std::string product, std::string price) override;
    Task<> PlayFilm(double seconds, std::function<void(bool isWatched)> ended) override;

private:
    World& _world;
    Templates& _templates;
    Container& _services;
};

/// For tests: answers in the next frame, in the order given; afterwards as if every dialog were closed. 0 buys, and
/// watches a film to its end.
class ScriptedDialogs final : public SystemDialogs {
public:
    explicit ScriptedDialogs(std::vector<int> answers = {}) : answers(std::move(answers)) {}
    Task<int> Ask(std::string textKey, std::vector<std::string> buttons, std::vector<std::string> values) override;
    Task<bool> Sell(std::string product, std::string price) override;
    Task<> PlayFilm(double seconds, std::function<void(bool isWatched)> ended) override;
    std::vector<int> answers;
    std::vector<std::string> asked;
};
