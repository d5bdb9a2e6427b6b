#pragma once
#include "planets/data/PlanetServices.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class Bar;
class Button;
class Element;
class ILoadingScreenEvents;
class Image;
class Label;
class PromptService;
class Scenes;
struct GameMode;
struct PerksViewConfig;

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

void InstallRestoreRunProgress(Container& container);
void RegisterResumeRun();
