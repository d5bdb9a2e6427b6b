#include "menu/home/ResumeRun.h"

#include "app/shell/GameMode.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "menu/home/PlanetMenu.h"
#include "perks/views/PerkViews.h"
#include "prompts/PromptService.h"
#include "ui/texts/Localization.h"

void RestoreRunProgressService::Initialize() {
    const std::string id = "RunProgress_" + std::string(_mode.id);
    _prompts.RemovePrompt(id);
    if (!_planets.GetPlanetRepository().GetCampaignRunProgress().IsInProgress) return;
    auto prompt = std::make_shared<PromptConfigData>();
    prompt->GroupId = "RestoreRun-Campaign";
    prompt->CooldownInSeconds = 1200;
    prompt->Priority = 999;
    prompt->DismissConditionData.push_back(std::make_unique<ConditionNever>());
    prompt->PromptPopup = PopupName::RestoreCampaignRunProgress;
    _prompts.AddPrompt(id, prompt);
}

void RestoreCampaignRunProgressPopupView::Show() {
    Draw(_planets->GetPlanetRepository().GetCampaignRunProgress());
    _subscriptions += accept->clicked.Subscribe([this] { GoOn(); });
    _subscriptions += decline->clicked.Subscribe([this] {
        _planets->GetPlanetRepository().ClearCampaignRun();
        _popups->Hide(*this);
    });
    Popup::Show();
}

void RestoreCampaignRunProgressPopupView::Draw(const CampaignRunProgressData& run) {
    const IPlanetService& planets = _planets->Of(run.Mode);
    const PlanetViewData& view = planets.GetPlanetViewConfig().GetPlanetData(run.PlanetId);
    planet->SetPicture(view.PlanetSprite);
    planetName->SetText(view.GetPlanetName());
    level->SetText(
        Format(VendrelLocalization::Get("RESUME_LEVEL"), {run.Level + 1, planets.GetMaxPlanetLevel(run.PlanetId) + 1}));
    const double share = run.HealthPercent > 0 ? std::min(run.HealthPercent, 1.0) : 1;  // 0: a full one
    health->value = float(share);
    healthText->SetText(std::to_string(std::max(1L, std::lround(share * 100))) + "%");
    chosen->SetActive(!run.Perks.empty());
    for (const int number : run.Perks) {
        const auto [look, rarity] = (*_perkViews)->SearchPerkView(PerkType(number));
        if (look)
            _templates->Instantiate<ActivePerkSlotView>(perk, perks->Owner(), _scenes->Services()).Show(*look, rarity);
    }
}

void RestoreCampaignRunProgressPopupView::GoOn() {
    PlanetModeService& planets = *_planets;
    ILoadingScreenEvents& loading = *_loading;
    const CampaignRunProgressData run = planets.GetPlanetRepository().GetCampaignRunProgress();
    planets.SelectMode(run.Mode);
    planets.SetSelectedPlanet(run.PlanetId);
    PopupService& popups = *_popups;
    popups.Hide(*this);
    if (popups.IsShowing(PopupName::Title)) popups.Hide(PopupName::Title);
    LaunchRun(planets, loading);
}

void InstallRestoreRunProgress(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<PerksViewConfig>(container);
    container.Bind<RestoreRunProgressService>();
}
void RegisterResumeRun() {
    Templates::Register<RestoreCampaignRunProgressPopupView>("RestoreCampaignRunProgressPopupView");
}
