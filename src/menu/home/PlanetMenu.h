#pragma once
#include "economy/conditions/FeatureUnlock.h"
#include "engine/motion/Tweens.h"
#include "menu/home/PlanetWidgets.h"
#include "ui/popups/Popup.h"

class ILoadingScreenEvents;
class ILevelProgressionRepository;
class IShipStatEvents;
class ShipStatService;
struct ShipViewConfig;
class Plain;
class TabBar;

/// The menu's home: one planet of the chosen mode, its neighbours, its rewards, and the way to it.
class TitlePopupView : public Popup {
public:
    TabBar* modes = nullptr;
    Plain* sky = nullptr;
    Element *hero = nullptr, *flight = nullptr, *completedBadge = nullptr, *unlockTextContainer = nullptr;
    Image *planet = nullptr, *cracks = nullptr, *glow = nullptr, *ship = nullptr;
    Label *number = nullptr, *title = nullptr, *unlockText = nullptr;
    Button *start = nullptr, *locked = nullptr, *previous = nullptr, *next = nullptr, *planetButton = nullptr;
    PlanetPropertiesEntryPoint* properties = nullptr;
    PlanetMilestonesView* milestones = nullptr;
    Colour hardTint;  // of planets in the hard mode
    FIELDS(modes, sky, hero, flight, completedBadge, unlockTextContainer, planet, cracks, glow, ship, number, title,
           unlockText, start, locked, previous, next, planetButton, properties, milestones, hardTint)
    NEEDS(_popups, _planets, _normalRewards, _hardRewards, _run, _ships, _shipEvents, _shipViews, _loading)
    PopupName GetPopupName() const override { return PopupName::Title; }
    bool IsPage() const override { return true; }
    void OnStart() override;

private:
    /// A planet that has just opened comes first.
    void ShowMode();
    void SelectPlanet(int planetId, int direction = 0);
    void LoadPlanetData(int planetId);
    /// A dot on the way to another planet whose rewards wait.
    void ShowWaitingRewards();
    void ShowLockedNotice();
    PopupService* _popups = nullptr;
    PlanetModeService* _planets = nullptr;
    PlanetMilestoneService* _normalRewards = nullptr;
    PlanetHardMilestoneService* _hardRewards = nullptr;
    ILevelProgressionRepository* _run = nullptr;
    ShipStatService* _ships = nullptr;
    IShipStatEvents* _shipEvents = nullptr;
    ConfigReference<ShipViewConfig>* _shipViews = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    Tween _slide, _fade, _punch;
};
/// Flies to the selected planet; a run that broke off there goes on.
void LaunchRun(IPlanetModeService& planets, ILoadingScreenEvents& loading);
void RegisterPlanetMenu();
