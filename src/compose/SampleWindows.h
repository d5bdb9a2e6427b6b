#pragma once
#include "engine/Engine.h"
#include "ui/popups/PopupName.h"

struct PopupParameters;

/// Every window that has a name, as full as it can be: for whoever looks at all of them, or measures them.
class SampleWindows {
public:
    struct Window {
        PopupName name;
        std::string scene;  // where it opens
    };
    static std::vector<Window> All();

    explicit SampleWindows(Engine& engine) : _engine(engine) {}
    /// Before its scene is entered: an event that is over would lead home.
    void BeginEventOf(PopupName name);
    /// In its scene: what it must be told to open. Null if it needs nothing.
    std::shared_ptr<PopupParameters> ParametersOf(PopupName name);

private:
    std::shared_ptr<PopupParameters> OfferOf(PopupName name), NewsOf(PopupName name), GearOf(PopupName name),
        FightOf(PopupName name), PilotsOf(PopupName name);
    template <class T>
    T& Get() {
        return _engine.scenes.Services().Get<T>();
    }
    template <class Event>
    void Begin(const char* id);
    void OpenVault();
    void OpenWeeks();
    void OpenTimer(const std::string& timer);

    Engine& _engine;
};
