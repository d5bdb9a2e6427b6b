#include "app/shell/GameMode.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Texts.h"
#include "menu/home/PlanetMenu.h"
#include "perks/views/PerkViews.h"
#include "planets/data/PlanetServices.h"
#include "prompts/PromptService.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class ILoadingScreenEvents;

namespace {
/// Asks in the menu whether a run that broke off shall go on. The question is new at every visit.
class RestoreRunProgressService {
public:
    RestoreRunProgressService(const GameMode& mode, IPlanetModeService& planets, PromptService& prompts)
        : _mode(mode), _planets(planets), _prompts(prompts) {}
    void Initialize();

private:
    const GameMode& _mode;
    IPlanetModeService& _planets;
    PromptService& _prompts;
};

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

/// Shows where the run stands: its planet and level, the ship's health and the perks so far.
class RestoreCampaignRunProgressPopupView : public Popup {
public:
    Image* planet = nullptr;
    Label *planetName = nullptr, *level = nullptr, *healthText = nullptr;
    Bar* health = nullptr;
    Element *chosen = nullptr, *perks = nullptr;
    Button *accept = nullptr, *decline = nullptr;
    std::string perk = "ActivePerkSlotView";
    FIELDS(planet, planetName, level, healthText, health, chosen, perks, accept, decline, perk)
    NEEDS(_popups, _planets, _loading, _perkViews, _templates, _scenes)
    PopupName GetPopupName() const override { return PopupName::RestoreCampaignRunProgress; }
    bool EndsPrompts() const override { return true; }
    void Show() override;

private:
    void Draw(const CampaignRunProgressData& run);
    void GoOn();
    PopupService* _popups = nullptr;
    PlanetModeService* _planets = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    ConfigReference<PerksViewConfig>* _perkViews = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
};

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
    level->SetText(Format(Texts::Get("FIGHT_CORE"), {run.Level + 1, planets.GetMaxPlanetLevel(run.PlanetId) + 1}));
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
}  // namespace

void InstallRestoreRunProgress(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<PerksViewConfig>(container);
    container.Bind<RestoreRunProgressService>();
}

void RegisterResumeRun() {
    Templates::Register<RestoreCampaignRunProgressPopupView>("RestoreCampaignRunProgressPopupView");
}
