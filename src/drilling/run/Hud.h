#pragma once
#include "app/config/ConfigLoader.h"
#include "combat/ship/ShipService.h"
#include "engine/motion/Tweens.h"
#include "engine/ui/Controls.h"

class FixedFloatingJoystick;
class ILevelProgressionEvents;
class ILevelProgressionRepository;
class ILevelProgressionService;
class ILoadingScreenEvents;
class IGameModeTrackerService;
class IInputEvents;
class IPauseEvents;
class IPerkExperienceConfig;
class IPerkExperienceEvents;
class IPlanetModeEvents;
class IResourceHarvestEvents;
class IRuntimeResourceWallet;
class ITutorialTrackerService;
class IVfxEvents;
class Scenes;
struct CurrencyViewConfig;

/// Tells the ship where the stick points, in each step. The stick is gone while there is nothing to steer.
class CampaignJoystickInputSource : public Component {
public:
    FixedFloatingJoystick* joystick = nullptr;
    float detectionSensibility = 0.0005f;  // squared way of the stick that counts as a new direction
    FIELDS(joystick, detectionSensibility)
    NEEDS(_input, _planetEvents, _shipEvents, _runEvents, _pauseEvents)
    void OnCreated() override;
    void OnFixedUpdate() override;

private:
    IInputEvents* _input = nullptr;
    IPlanetModeEvents* _planetEvents = nullptr;
    IShipGameEvents* _shipEvents = nullptr;
    ILevelProgressionEvents* _runEvents = nullptr;
    IPauseEvents* _pauseEvents = nullptr;
    Vec2 _direction;
    Subscriptions _subscriptions;
};

/// Parts of a fight's interface that anybody may show and hide by name.
class CanvasGroupController {
public:
    /// The first one of a name counts.
    void RegisterCanvasGroup(const std::string& key, Element& group);
    void UnregisterCanvasGroup(const std::string& key) { _canvasGroups.Remove(key); }
    void ShowCanvasGroup(std::string_view key) { Set(key, true); }
    void HideCanvasGroup(std::string_view key) { Set(key, false); }

private:
    void Set(std::string_view key, bool isShown);
    OrderedMap<std::string, Ref<Element>> _canvasGroups;
};
class CanvasGroupHolder : public Component {
public:
    std::string canvasGroupName;
    FIELDS(canvasGroupName)
    NEEDS(_groups)
    void OnStart() override { _groups->RegisterCanvasGroup(canvasGroupName, *Get<Element>()); }
    void OnDestroyed() override { _groups->UnregisterCanvasGroup(canvasGroupName); }

private:
    CanvasGroupController* _groups = nullptr;
};

/// The buttons of a level come with its beginning and go with the ship or the core. New players do not see them until
/// they know how to fly.
class ButtonsAlphaController : public Component {
public:
    static constexpr const char* Group = "InGameButtonsContainer";
    NEEDS(_groups, _planetEvents, _shipEvents, _runEvents, _loading, _tutorials)
    void OnCreated() override;

private:
    bool KnowsHowToFly() const;
    CanvasGroupController* _groups = nullptr;
    IPlanetModeEvents* _planetEvents = nullptr;
    IShipGameEvents* _shipEvents = nullptr;
    ILevelProgressionEvents* _runEvents = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    ITutorialTrackerService* _tutorials = nullptr;
    Subscriptions _subscriptions;
};

class ShipHealthBarView : public Component {
public:
    HealthBarView* healthBar = nullptr;
    FIELDS(healthBar)
    NEEDS(_events, _ship)
    void OnStart() override;

private:
    IShipGameEvents* _events = nullptr;
    ShipService* _ship = nullptr;
    Subscriptions _subscriptions;
};

/// "Level 3" of the planet.
class CurrentLevelDisplay : public Component {
public:
    NEEDS(_run)
    void OnStart() override;

private:
    ILevelProgressionService* _run = nullptr;
};

/// How far it is to the next perk. The bar fills as stones break, turns over at each level, and the number jumps.
class PerkExperienceView : public Component {
public:
    Label* level = nullptr;
    Bar* experience = nullptr;
    Element *badge = nullptr, *gained = nullptr;  // the number's plate, and the word that rises from it
    double glideTime = 0.3;
    FIELDS(level, experience, badge, gained, glideTime)
    NEEDS(_config, _events, _run, _mode, _tweens)
    void OnStart() override;

private:
    void Redraw();
    void Celebrate();
    /// Share of the way to the next perk.
    float GetProgress() const;
    IPerkExperienceConfig* _config = nullptr;
    IPerkExperienceEvents* _events = nullptr;
    ILevelProgressionRepository* _run = nullptr;
    IGameModeTrackerService* _mode = nullptr;
    Tweens* _tweens = nullptr;
    Tween _glide;
    Subscriptions _subscriptions;
};

/// The core is broken: says so across the screen, and which level comes next.
class CoreBrokenView : public Component {
public:
    Label* next = nullptr;
    Element* banner = nullptr;
    double delay = 0.5, stay = 1.7;  // the blast is over, and the next level has not come yet
    FIELDS(next, banner, delay, stay)
    NEEDS(_events, _run, _tweens)
    void OnCreated() override;

private:
    void Show(bool isLast);
    ILevelProgressionEvents* _events = nullptr;
    ILevelProgressionService* _run = nullptr;
    Tweens* _tweens = nullptr;
    Subscriptions _subscriptions;
};

/// What each broken stone pays, where it stood.
class MinedNumbers : public Component {
public:
    NEEDS(_harvest, _vfx, _currencies)
    void OnCreated() override;

private:
    IResourceHarvestEvents* _harvest = nullptr;
    IVfxEvents* _vfx = nullptr;
    ConfigReference<CurrencyViewConfig>* _currencies = nullptr;
    Subscription _mined;
};

/// One mineral that comes in, with all that the player now has of it.
class ResourceNotificationView : public Component {
public:
    Image* icon = nullptr;
    Label *currency = nullptr, *amount = nullptr;
    Element* panel = nullptr;
    double showDuration = 3, slideTime = 0.25;
    float slideWay = 420;
    FIELDS(icon, currency, amount, panel, showDuration, slideTime, slideWay)
    NEEDS(_tweens, _config)
    void Init(const std::string& resourceType);
    /// Comes in, if it is away, and stays for a while.
    void Show(double newAmount);

private:
    void Hide();
    Tweens* _tweens = nullptr;
    ConfigReference<CurrencyViewConfig>* _config = nullptr;
    bool _isShowing = false;
    Subscription _timer;
};
class ResourceNotificationListView : public Component {
public:
    std::string view = "ResourceNotificationView", fancyView = "ResourceNotificationFancyView";
    FIELDS(view, fancyView)
    NEEDS(_wallet, _templates, _scenes)
    void OnCreated() override;

private:
    void Show(const std::string& type);
    IRuntimeResourceWallet* _wallet = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
    OrderedMap<std::string, ResourceNotificationView*> _resourceNotificationViews;
    Subscription _collected;
};
void RegisterHud();
