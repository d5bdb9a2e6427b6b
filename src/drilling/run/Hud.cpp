#include "app/config/ConfigReference.h"
#include "app/shell/GameMode.h"
#include "combat/effects/VfxEvents.h"
#include "combat/perks/Experience.h"
#include "drilling/run/RunState.h"
#include "drilling/stones/ResourceHarvest.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "planets/data/PlanetServices.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

namespace {
// ---- numbers

/// "Level 3" of the planet.
class CurrentLevelDisplay : public Component {
public:
    NEEDS(_run, _planets)
    void OnStart() override;

private:
    IPlanetModeService* _planets = nullptr;
    ILevelProgressionService* _run = nullptr;
};

void CurrentLevelDisplay::OnStart() {
    Get<Label>()->SetText(Format(VendrelLocalization::Get("FIGHT_CORE"),
                                 {_run->GetCurrentLevel() + 1, _planets->GetSelectedMaxPlanetLevel() + 1}));
}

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

void PerkExperienceView::OnStart() {
    if (!_mode->hasExperience) return Owner().SetActive(false);
    Redraw();
    experience->value = GetProgress();
    gained->alpha = 0;
    _subscriptions += _events->PlayerLevelsGained.Signal().Subscribe([this] { Celebrate(); });
    _subscriptions += _events->ExperienceGained.Signal().Subscribe([this] {
        const float now = GetProgress();
        if (now < experience->value) experience->value = 0;
        _glide.Kill();
        _glide = _tweens->Value(&Owner(), experience->value, now, glideTime,
                                [this](float value) { experience->value = value; });
        _glide.With(Ease::CubicOut);
        Redraw();
    });
}

float PerkExperienceView::GetProgress() const {
    const int perks = _run->GetPlayerLevel(), bucket = _run->GetInitialHighestLevel() - _run->GetStartLevel();
    const double last = std::max(0.0, _config->GetPerkExperienceRequired(bucket, perks));
    const double next = _config->GetPerkExperienceRequired(bucket, perks + 1);
    return next < 0 ? 1 : float((_run->GetExperienceCollected() - last) / (next - last));
}

void PerkExperienceView::Redraw() {
    const int perks = _run->GetPlayerLevel(), bucket = _run->GetInitialHighestLevel() - _run->GetStartLevel();
    const bool isTop = _config->GetPerkExperienceRequired(bucket, perks + 1) < 0;
    level->SetText(isTop ? VendrelLocalization::Get(Keys::LevelMax)
                         : Format(VendrelLocalization::Get(Keys::LevelShort), {perks + 1}));
}

void PerkExperienceView::Celebrate() {
    _tweens->Punch(badge->Owner(), 0.35f, 0.4);
    gained->alpha = 1;
    gained->shift = {};
    _tweens->Punch(gained->Owner(), 0.2f, 0.35);
    _tweens->Shift(*gained, {0, -14}, 1.6).With(Ease::CubicOut);
    _tweens->Fade(*gained, 0, 0.4).After(1.2);
}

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

void CoreBrokenView::OnCreated() {
    banner->SetActive(false);
    _subscriptions += _events->OnLevelFinished.Subscribe([this] { Show(false); });
    _subscriptions += _events->OnPlanetCompleted.Subscribe([this] { Show(true); });
}

void CoreBrokenView::Show(bool isLast) {
    // the run goes on to the next level right after this event
    next->SetText(isLast ? "" : Format(VendrelLocalization::Get("FIGHT_NEXT_LEVEL"), {_run->GetCurrentLevel() + 2}));
    banner->SetActive(true);
    banner->alpha = 0;
    banner->Owner().SetScale(0.5f);
    _tweens->Fade(*banner, 1, 0.15).After(delay);
    _tweens->Scale(banner->Owner(), 1, 0.4).With(Ease::BackOut).After(delay);
    _tweens->Fade(*banner, 0, 0.3).After(delay + stay);
}

// ---- what comes in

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

void MinedNumbers::OnCreated() {
    _mined = _harvest->OnStoneMined.Subscribe([this](const StoneMinedEvent& mined) {
        const CurrencyViewData* view = _currencies->Value().GetCurrencyViewData(NameOf(mined.Type));
        if (!view) return;
        ShowResourceHarvestVfxEvent number;
        number.Amount = mined.Amount;
        number.Color = view->Color;
        number.Position = mined.Position;
        number.Gain = true;
        _vfx->ShowResourceHarvestVFX.Raise(number);
    });
}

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

void ResourceNotificationView::Init(const std::string& resourceType) {
    if (const CurrencyViewData* view = _config->Value().GetCurrencyViewData(resourceType)) {
        icon->SetPicture(view->Icon);
        icon->tint = view->Color;
        currency->SetText(view->GetName());
        amount->SetColour(view->Color);
    }
    panel->shift.x = -slideWay;
    panel->alpha = 0;
}

void ResourceNotificationView::Show(double newAmount) {
    if (!std::exchange(_isShowing, true)) {
        Owner().SetSiblingIndex(0);
        SetActive(true);
        _tweens->Shift(*panel, {}, slideTime).With(Ease::CubicOut);
        _tweens->Fade(*panel, 1, slideTime);
    }
    amount->SetText(NotationHelper::ToNotationFloor(newAmount));
    _timer = After(showDuration).Subscribe([this] { Hide(); });
}

void ResourceNotificationView::Hide() {
    _isShowing = false;
    _tweens->Shift(*panel, {-slideWay, 0}, slideTime).With(Ease::CubicIn).Then([this] {
        if (!_isShowing) SetActive(false);
    });
    _tweens->Fade(*panel, 0, slideTime);
}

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

void ResourceNotificationListView::OnCreated() {
    _collected = _wallet->OnCurrencyCollected.Subscribe([this](const CurrencyCollectedEvent& event) {
        if (event.Type != "Coins" && event.Type != "Gems") Show(event.Type);
    });
}

void ResourceNotificationListView::Show(const std::string& type) {
    const auto resource = Parse<ResourceType>(type);
    if (!resource) return;
    ResourceNotificationView*& shown = _resourceNotificationViews[type];
    if (!shown) {
        const bool isFancy = (*resource >= ResourceType::Blueprint1 && *resource <= ResourceType::Blueprint7) ||
                             *resource == ResourceType::ShipOrb;
        shown = &_templates->Instantiate<ResourceNotificationView>(isFancy ? fancyView : view, Owner(),
                                                                   _scenes->Services());
        shown->Init(type);
    }
    shown->Show(_wallet->GetResourceAmount(*resource));
}
}  // namespace

void RegisterHud() {
    Templates::Register<CurrentLevelDisplay>("CurrentLevelDisplay");
    Templates::Register<PerkExperienceView>("PerkExperienceView");
    Templates::Register<CoreBrokenView>("CoreBrokenView");
    Templates::Register<MinedNumbers>("MinedNumbers");
    Templates::Register<ResourceNotificationView>("ResourceNotificationView");
    Templates::Register<ResourceNotificationListView>("ResourceNotificationListView");
}
