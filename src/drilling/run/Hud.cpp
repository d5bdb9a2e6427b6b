#include "drilling/run/Hud.h"

#include "app/shell/GameMode.h"
#include "combat/effects/VfxEvents.h"
#include "combat/perks/Experience.h"
#include "drilling/run/RunState.h"
#include "drilling/stones/ResourceHarvest.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/scene/Scenes.h"
#include "planets/data/PlanetServices.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

// ---- numbers

void CurrentLevelDisplay::OnStart() {
    Get<Label>()->SetText(Format(VendrelLocalization::Get(Keys::Level), {_run->GetCurrentLevel() + 1}));
}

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
    Templates::Register<CurrentLevelDisplay>("CurrentLevelDisplay");
    Templates::Register<PerkExperienceView>("PerkExperienceView");
    Templates::Register<CoreBrokenView>("CoreBrokenView");
    Templates::Register<MinedNumbers>("MinedNumbers");
    Templates::Register<ResourceNotificationView>("ResourceNotificationView");
    Templates::Register<ResourceNotificationListView>("ResourceNotificationListView");
}
