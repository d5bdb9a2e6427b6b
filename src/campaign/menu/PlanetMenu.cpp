#include "campaign/menu/PlanetMenu.h"

#include "app/shell/LoadingScreen.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "ui/texts/Localization.h"

void TitlePopupView::OnStart() {
    if (const int opened = _planets->GetLastSessionUnlockedPlanet()) {
        _planets->SetSelectedPlanet(opened);
        _planets->SetLastSessionUnlockedPlanet(0);
    }
    _subscriptions += launch->clicked.Subscribe([this] {
        IPlanetModeService& planets = *_planets;
        ILoadingScreenEvents& loading = *_loading;
        _popups->Hide(*this);
        LaunchRun(planets, loading);
    });
    _subscriptions += previous->clicked.Subscribe([this] { ShowPlanet(_shown - 1, -1); });
    _subscriptions += next->clicked.Subscribe([this] { ShowPlanet(_shown + 1, 1); });
    ShowPlanet(_planets->GetSelectedPlanetId(), 0);
}

void TitlePopupView::ShowPlanet(int planetId, int direction) {
    _shown = planetId;
    const bool isOpen = _planets->HasUnlockedPlanet(planetId);
    if (isOpen && planetId != _planets->GetSelectedPlanetId()) _planets->SetSelectedPlanet(planetId);
    const PlanetViewData& view = _planets->GetPlanetViewConfig().GetPlanetData(planetId);
    const PlanetTypeViewData& kind =
        _planets->GetPlanetViewConfig().GetPlanetTypeData(_planets->GetPlanetType(planetId));
    planet->SetPicture(isOpen ? view.PlanetSprite : "planet_locked");
    glow->tint = kind.PlanetTypeMaterial;
    sky->colour = kind.PlanetTypeBackground.at(0);
    sky->bottom = kind.PlanetTypeBackground.at(1);
    number->SetText(Format(VendrelLocalization::Get(Keys::PlanetTitle), {planetId + 1}));
    number->SetColour(kind.PlanetTypeMaterial);
    title->SetText(view.GetPlanetName());
    type->SetText(kind.GetPlanetTypeName());
    type->SetColour(kind.PlanetTypeMaterial);
    typeIcon->SetPicture(kind.PlanetTypeSprite);
    typeIcon->tint = kind.PlanetTypeMaterial;
    previous->SetActive(planetId > 0);
    next->SetActive(isOpen && _planets->Planets().Contains(planetId + 1));
    launch->SetActive(isOpen);
    lockedText->SetActive(!isOpen);
    if (isOpen) {
        const int levels = _planets->GetMaxPlanetLevel(planetId) + 1,
                  best = _planets->GetPlanetMaxLevelReached(planetId);
        record->SetText(Format(VendrelLocalization::Get("PLANET_BEST_LEVEL"), {std::min(best + 1, levels), levels}));
    } else {
        lockedText->SetText(Format(view.GetUnlockDescription(),
                                   {_planets->GetPlanetViewConfig().GetPlanetData(planetId - 1).GetPlanetName(),
                                    _planets->GetUnlockLevel(planetId)}));
    }
    if (direction == 0) return;
    planet->shift.x = 300 * float(direction);
    planet->alpha = 0;
    _tweens->Shift(*planet, {0, 0}, 0.3).With(Ease::CubicOut);
    _tweens->Fade(*planet, 1, 0.2);
}

void LaunchRun(IPlanetModeService& planets, ILoadingScreenEvents& loading) {
    LoadLevelSceneParameters level;
    level.Type = "level";
    level.SceneName = SceneNames::CampaignMode;
    level.Planet = planets.GetSelectedPlanetViewData().GetPlanetName();
    const CampaignRunProgressData run = planets.GetPlanetRepository().GetCampaignRunProgress();
    if (run.IsInProgress && run.PlanetId == planets.GetSelectedPlanetId()) level.Level = run.Level;
    level.MaxReachedLevel = planets.GetSelectedPlanetMaxLevelReached();
    level.MaxLevel = planets.GetSelectedMaxPlanetLevel();
    loading.Load(std::move(level));
}

void RegisterPlanetMenu() { Templates::Register<TitlePopupView>("TitlePopupView"); }
