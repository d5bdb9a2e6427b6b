#pragma once
#include "engine/ui/Controls.h"
#include "planets/data/PlanetServices.h"

class ILoadingScreenEvents;
class Tweens;

/// The planet that the player has chosen, its neighbours, and the way to it.
class PlanetMenuView : public Component {
public:
    Image *planet = nullptr, *glow = nullptr, *typeIcon = nullptr;
    Label *number = nullptr, *title = nullptr, *type = nullptr, *record = nullptr, *lockedText = nullptr;
    Button *launch = nullptr, *previous = nullptr, *next = nullptr;
    FIELDS(planet, glow, typeIcon, number, title, type, record, lockedText, launch, previous, next)
    void Inject(PlanetModeService& planets, ILoadingScreenEvents& loading, Tweens& tweens) {
        _planets = &planets, _loading = &loading, _tweens = &tweens;
    }
    void OnStart() override;

private:
    void Show(int planetId, int direction);
    void Launch();
    PlanetModeService* _planets = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    Tweens* _tweens = nullptr;
    int _shown = 0;
    Subscriptions _subscriptions;
};
void RegisterPlanetMenu();
