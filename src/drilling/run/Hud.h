#pragma once
#include "app/config/ConfigReference.h"
#include "engine/motion/Tweens.h"
#include "engine/ui/Controls.h"

class ILevelProgressionEvents;
class ILevelProgressionRepository;
class ILevelProgressionService;
class IPerkExperienceConfig;
class IPerkExperienceEvents;
class IResourceHarvestEvents;
class IRuntimeResourceWallet;
class IVfxEvents;
class Scenes;
class ShipService;
class Templates;
struct CurrencyViewConfig;
struct GameMode;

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
    const GameMode* _mode = nullptr;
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
