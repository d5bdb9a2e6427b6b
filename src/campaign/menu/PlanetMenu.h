#pragma once
#include "planets/data/PlanetServices.h"
#include "ui/popups/PopupService.h"

class ILoadingScreenEvents;
class Button;
class Image;
class Label;
class Plain;

/// The planet that the player has chosen, its neighbours, and the way to it.
class TitlePopupView : public Popup {
public:
    Plain* sky = nullptr;
    Image *planet = nullptr, *glow = nullptr, *typeIcon = nullptr;
    Label *number = nullptr, *title = nullptr, *type = nullptr, *record = nullptr, *lockedText = nullptr;
    Button *launch = nullptr, *previous = nullptr, *next = nullptr;
    FIELDS(sky, planet, glow, typeIcon, number, title, type, record, lockedText, launch, previous, next)
    void Inject(Tweens& tweens, PopupService& popups, PlanetModeService& planets, ILoadingScreenEvents& loading) {
        Popup::Inject(tweens);
        _popups = &popups, _planets = &planets, _loading = &loading;
    }
    PopupName GetPopupName() const override { return PopupName::Title; }
    bool IsPage() const override { return true; }
    void OnStart() override;

private:
    void ShowPlanet(int planetId, int direction);
    PopupService* _popups = nullptr;
    PlanetModeService* _planets = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    int _shown = 0;
};
/// Flies to the selected planet; a run that broke off there goes on.
void LaunchRun(IPlanetModeService& planets, ILoadingScreenEvents& loading);
void RegisterPlanetMenu();
