#include "campaign/run/Hud.h"

#include "app/kernel/Kernel.h"
#include "app/shell/LoadingScreen.h"
#include "campaign/run/Experience.h"
#include "campaign/run/RunState.h"
#include "combat/effects/VfxEvents.h"
#include "combat/ship/Pause.h"
#include "combat/ship/Steering.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/scene/Scenes.h"
#include "planets/data/PlanetServices.h"
#include "planets/play/ResourceHarvest.h"
#include "tutorial/state/Tutorials.h"
#include "ui/texts/Localization.h"

// ---- steering

void CampaignJoystickInputSource::OnCreated() {
    _direction = joystick->Direction();
    const auto show = [this](bool isThere) { Owner().SetActive(isThere); };
    _subscriptions += _shipEvents->OnShipDied.Subscribe([show](const ShipDiedEvent&) { show(false); });
    _subscriptions += _runEvents->OnRevive.Subscribe([show] { show(true); });
    _subscriptions += _planetEvents->OnCoreDestroyed().Subscribe([show](const CoreDestroyedEvent&) { show(false); });
    _subscriptions += _pauseEvents->OnPause.Subscribe([this](bool isPaused) { joystick->SetVisible(!isPaused); });
}

void CampaignJoystickInputSource::OnFixedUpdate() {
    const Vec2 stick = joystick->Direction();
    if ((stick - _direction).LengthSquared() <= detectionSensibility) return;
    _direction = stick;
    _input->OnJoystickInputSource.Raise(stick);
}

// ---- groups and buttons

void CanvasGroupController::RegisterCanvasGroup(const std::string& key, Element& group) {
    if (!_canvasGroups.Contains(key)) _canvasGroups[key] = group;
}

void CanvasGroupController::Set(std::string_view key, bool isShown) {
    const Ref<Element>* group = _canvasGroups.Find(key);
    if (!group || !*group) return;
    (*group)->alpha = isShown ? 1 : 0;
    (*group)->untouchable = !isShown;
}

bool ButtonsAlphaController::KnowsHowToFly() const {
    return _tutorials->GetTutorialComplete(TutorialType::StartTutorial);
}

void ButtonsAlphaController::OnCreated() {
    const auto hide = [this] { _groups->HideCanvasGroup(Group); };
    const auto show = [this] { _groups->ShowCanvasGroup(Group); };
    _subscriptions += _shipEvents->OnShipDied.Signal().Subscribe(hide);
    _subscriptions += _planetEvents->OnCoreDestroyed().Signal().Subscribe(hide);
    _subscriptions += _runEvents->OnRevive.Subscribe(show);
    _subscriptions += _loading->OnLoadingAnimationFinished.Subscribe([this, show] {
        if (KnowsHowToFly()) show();
    });
    auto& own = *Get<Element>();
    if (!KnowsHowToFly()) own.alpha = 0;
    own.untouchable = true;
}

// ---- numbers

void ShipHealthBarView::OnStart() {
    const double most = _ship->GetShipMaxHealth();
    healthBar->OnHealthChanged({_ship->GetShipHealth(), most, _ship->GetShipShield(), most, ChangeType::Instant});
    for (const ChangeType type : {ChangeType::Instant, ChangeType::Damage, ChangeType::Drain})
        _subscriptions += _events->OnShipHealthChanged
                              .Where([type](const HealthChangedEvent& event) { return event.ChangeType == type; })
                              .LastOfFrame()
                              .Subscribe([this](const HealthChangedEvent& event) { healthBar->Apply(event); });
}

void CurrentLevelDisplay::OnStart() {
    Get<Label>()->SetText(Format(VendrelLocalization::Get(Keys::Level), {_run->GetCurrentLevel() + 1}));
}

void PerkExperienceView::OnStart() {
    if (_mode->GetCurrentGameMode() == "vb") return Owner().SetActive(false);
    Redraw();
    _gained = _events->ExperienceGained.Subscribe([this](double) { Redraw(); });
}

void PerkExperienceView::Redraw() {
    const int perks = _run->GetPlayerLevel(), bucket = _run->GetInitialHighestLevel() - _run->GetStartLevel();
    const double last = std::max(0.0, _config->GetPerkExperienceRequired(bucket, perks));
    const double next = _config->GetPerkExperienceRequired(bucket, perks + 1);
    if (next < 0) {
        experience->value = 1;
        return level->SetText(VendrelLocalization::Get(Keys::LevelMax));
    }
    experience->value = float((_run->GetExperienceCollected() - last) / (next - last));
    level->SetText(Format(VendrelLocalization::Get(Keys::LevelShort), {perks + 1}));
}

// ---- what comes in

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

void RegisterHud() {
    Templates::Register<FixedFloatingJoystick>("joystick");
    Templates::Register<CampaignJoystickInputSource>("CampaignJoystickInputSource");
    Templates::Register<CanvasGroupHolder>("CanvasGroupHolder");
    Templates::Register<ButtonsAlphaController>("ButtonsAlphaController");
    Templates::Register<ShipHealthBarView>("ShipHealthBarView");
    Templates::Register<CurrentLevelDisplay>("CurrentLevelDisplay");
    Templates::Register<PerkExperienceView>("PerkExperienceView");
    Templates::Register<MinedNumbers>("MinedNumbers");
    Templates::Register<ResourceNotificationView>("ResourceNotificationView");
    Templates::Register<ResourceNotificationListView>("ResourceNotificationListView");
}
