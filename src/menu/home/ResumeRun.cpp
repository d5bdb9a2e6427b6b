#include "app/shell/GameMode.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Texts.h"
#include "events/weeks/Rift.h"
#include "menu/home/PlanetMenu.h"
#include "perks/views/PerkViews.h"
#include "planets/data/PlanetServices.h"
#include "prompts/PromptService.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class ILoadingScreenEvents;

namespace {
/// Who asks in which menu.
struct ResumeQuestion {
    std::string_view mode;
    const char* group;
    PopupName popup;
};
constexpr ResumeQuestion Questions[]{
    {GameModes::Campaign.id, "RestoreRun-Campaign", PopupName::RestoreCampaignRunProgress},
    {GameModes::VoidBreaker.id, "RestoreRun-Void", PopupName::RestoreVoidBreakerRunProgress},
};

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
    const auto& question = *std::ranges::find(Questions, _mode.id, &ResumeQuestion::mode);
    auto prompt = std::make_shared<PromptConfigData>();
    prompt->GroupId = question.group;
    prompt->CooldownInSeconds = 1200;
    prompt->Priority = 999;
    prompt->DismissConditionData.push_back(std::make_unique<ConditionNever>());
    prompt->PromptPopup = question.popup;
    _prompts.AddPrompt(id, prompt);
}

/// Shows where the run stands: its planet and level, the ship's health and the perks so far.
class RestoreRunPopup : public Popup {
public:
    Image* planet = nullptr;
    Label *planetName = nullptr, *level = nullptr, *healthText = nullptr;
    Bar* health = nullptr;
    Element *chosen = nullptr, *perks = nullptr;
    Button *accept = nullptr, *decline = nullptr;
    std::string perk = "ActivePerkSlotView";
    FIELDS(planet, planetName, level, healthText, health, chosen, perks, accept, decline, perk)
    NEEDS(_popups, _loading, _perkViews, _templates, _scenes)
    bool EndsPrompts() const override { return true; }
    void Show() override;

protected:
    /// Those of the run.
    virtual IPlanetService& Planets() const = 0;
    virtual void GoOn() = 0;
    virtual void GiveUp(const CampaignRunProgressData&) {}
    PopupService* _popups = nullptr;
    ILoadingScreenEvents* _loading = nullptr;

private:
    void Draw(const CampaignRunProgressData& run);
    ConfigReference<PerksViewConfig>* _perkViews = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
};

void RestoreRunPopup::Show() {
    Draw(Planets().GetPlanetRepository().GetCampaignRunProgress());
    _subscriptions += accept->clicked.Subscribe([this] { GoOn(); });
    _subscriptions += decline->clicked.Subscribe([this] {
        IPlanetRepository& progress = Planets().GetPlanetRepository();
        GiveUp(progress.GetCampaignRunProgress());
        progress.ClearCampaignRun();
        _popups->Hide(*this);
    });
    Popup::Show();
}

void RestoreRunPopup::Draw(const CampaignRunProgressData& run) {
    const IPlanetService& planets = Planets();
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

class RestoreCampaignRunProgressPopupView : public RestoreRunPopup {
public:
    NEEDS_WITH(RestoreRunPopup, _modes)
    PopupName GetPopupName() const override { return PopupName::RestoreCampaignRunProgress; }

private:
    IPlanetService& Planets() const override {
        return _modes->Of(_modes->GetPlanetRepository().GetCampaignRunProgress().Mode);
    }
    void GoOn() override;
    PlanetModeService* _modes = nullptr;
};

void RestoreCampaignRunProgressPopupView::GoOn() {
    PlanetModeService& planets = *_modes;
    ILoadingScreenEvents& loading = *_loading;
    const CampaignRunProgressData run = planets.GetPlanetRepository().GetCampaignRunProgress();
    planets.SelectMode(run.Mode);
    planets.SetSelectedPlanet(run.PlanetId);
    PopupService& popups = *_popups;
    popups.Hide(*this);
    if (popups.IsShowing(PopupName::Title)) popups.Hide(PopupName::Title);
    LaunchRun(planets, loading);
}

class RestoreVoidBreakerRunProgressPopupView : public RestoreRunPopup {
public:
    NEEDS_WITH(RestoreRunPopup, _rift, _medals)
    PopupName GetPopupName() const override { return PopupName::RestoreVoidBreakerRunProgress; }

private:
    IPlanetService& Planets() const override { return *_rift; }
    void GoOn() override {
        IPlanetModeService& planets = *_rift;
        ILoadingScreenEvents& loading = *_loading;
        _popups->HideAll();
        LaunchRun(planets, loading, SceneNames::VoidBreakerMode);
    }
    /// As if it had been lost.
    void GiveUp(const CampaignRunProgressData& run) override { _medals->AddPlaytime(double(run.TimePlayed)); }
    IPlanetModeService* _rift = nullptr;
    VoidBreakerMedalsService* _medals = nullptr;
};
}  // namespace

void InstallRestoreRunProgress(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<PerksViewConfig>(container);
    container.Bind<RestoreRunProgressService>();
}

void RegisterResumeRun() {
    Templates::Register<RestoreCampaignRunProgressPopupView>("RestoreCampaignRunProgressPopupView");
    Templates::Register<RestoreVoidBreakerRunProgressPopupView>("RestoreVoidBreakerRunProgressPopupView");
}
