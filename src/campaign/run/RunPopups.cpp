#include "campaign/run/RunPopups.h"

#include "app/kernel/Kernel.h"
#include "campaign/run/RunState.h"
#include "combat/ship/Pause.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/scene/Scenes.h"
#include "planets/data/PlanetServices.h"
#include "ui/audio/Audio.h"
#include "ui/texts/Localization.h"

// ---- pause

void PausePlanetLevelNodeView::OnCreated() {
    for (Element* each : {normalNodeOn, normalNodeOff, bossNodeOn, bossNodeOff}) each->SetActive(false);
    level->SetText("");
}

void PausePlanetLevelNodeView::Show(int planetLevel, bool isReached, bool isBoss) {
    level->SetText(std::to_string(planetLevel + 1));
    (isBoss ? bossNodeOn : normalNodeOn)->SetActive(isReached);
    (isBoss ? bossNodeOff : normalNodeOff)->SetActive(!isReached);
}

void PausePopupView::Show() {
    Popup::Show();
    _subscriptions += continueButton->clicked.Subscribe([this] {
        _pause->PauseGame(false);
        Close();
    });
    _subscriptions += quitButton->clicked.Subscribe([this] { AskToQuit(true); });
    _subscriptions += cancelQuitButton->clicked.Subscribe([this] { AskToQuit(false); });
    _subscriptions += confirmQuitButton->clicked.Subscribe([this] {
        _pause->PauseGame(false);
        IShipGameEvents& ship = *_shipGameEvents;
        Close();
        ship.OnForceShipKill.Raise();
    });
    _pause->PauseGame(true);
    _run->SetPlayingTimerState(false);
    Draw();
}

void PausePopupView::AskToQuit(bool asks) {
    exitGameContainer->SetActive(asks);
    choices->SetActive(!asks);
}

void PausePopupView::Close() {
    _run->SetPlayingTimerState(true);
    _popups->Hide(*this);
}

void PausePopupView::Draw() {
    AskToQuit(false);
    const std::string mode = _mode->GetCurrentGameMode(), name = _planets->GetSelectedPlanetViewData().GetPlanetName();
    const bool hasLevels = mode != "vb" && mode != "survival";
    levelContainer->SetActive(hasLevels);
    planetNumber->SetActive(hasLevels);
    planetName->SetText(mode == "survival" ? VendrelLocalization::Get("SURVIVAL_MODE_NAME") : name);
    if (!hasLevels) return;
    planetNumber->SetText(
        Format(VendrelLocalization::Get(Keys::PlanetTitle), {_planets->GetSelectedPlanetId() + 1, name}));
    DrawLevels();
}

void PausePopupView::DrawLevels() {
    const int start = _planets->GetSelectedPlanetStartLevel(), last = _planets->GetSelectedMaxPlanetLevel();
    const int current = _run->GetCurrentLevel();
    planetLevelSlider->value = float(current % (last + 1)) / float(std::max(1, last));
    for (int i = 0; i < int(node.size()); i++) {
        const int level = start + i;
        node[size_t(i)]->SetActive(level <= last);
        if (level <= last)
            node[size_t(i)]->Show(level, level < last ? current >= level : current == last, level == last);
    }
}

void OpenPauseViewButton::OnStart() {
    _clicked = Get<Button>()->clicked.Subscribe([this] { _popups->Show(PopupName::Pause); });
}

// ---- the end

void GameOverPopupView::Show(const PopupParameters* parameters) {
    const bool isWon = dynamic_cast<const GameFinishPopupParameters&>(*parameters).GameWon;
    _audio->TryPlay(isWon ? AudioIds::StateWin : AudioIds::StateLose);
    wonTitle->SetActive(isWon);
    lostTitle->SetActive(!isWon);
    message->SetKey(isWon ? "FIGHT_PLANET_DONE_TEXT" : "FIGHT_OVERHEATED_TEXT");
    ShowPlanet(isWon);
    ShowHaul();
    _subscriptions += again->clicked.Subscribe([this] {
        ILevelProgressionService& run = *_run;
        _popups->Hide(*this);
        run.PrepareNewMatch();
        run.GoToLevel();
    });
    _subscriptions += home->clicked.Subscribe([this] {
        ILevelProgressionService& run = *_run;
        _popups->Hide(*this);
        run.GoToModeMenu();
    });
    Popup::Show(parameters);
}

void GameOverPopupView::ShowPlanet(bool isWon) {
    const PlanetViewData& view = _planets->GetSelectedPlanetViewData();
    planet->SetPicture(view.PlanetSprite);
    light->SetActive(isWon);
    light->tint = view.CoreColor;
    cracks->SetActive(isWon);
    const int levels = _planets->GetSelectedMaxPlanetLevel() + 1;
    const auto number = [levels](int level) {
        return std::to_string(std::min(level + 1, levels)) + " / " + std::to_string(levels);
    };
    reached->SetText(number(_run->GetCurrentLevel()));
    best->SetText(number(_planets->GetSelectedPlanetMaxLevelReached()));
}

void GameOverPopupView::ShowHaul() {
    const auto owned = _run->GetTotalResourceCounters();
    int rows = 0;
    for (const auto& [id, amount] : _run->GetLevelResourceCounters()) {
        const CurrencyViewData* view = amount >= 1 ? _currencies->Value().GetCurrencyViewData(id) : nullptr;
        if (!view) continue;
        auto& row = _templates->Instantiate<Element>(haulRow, haul->Owner(), _scenes->Services());
        row.Part<Image>("icon").SetPicture(view->Icon);
        row.Part<Image>("icon").tint = view->Color;
        row.Part<Label>("label").SetText(view->GetName());
        row.Part<Label>("gain").SetText("+" + NotationHelper::ToNotationFloor(amount));
        row.Part<Label>("total").SetText("(" + NotationHelper::ToNotationFloor(owned.Get(id)) + ")");
        if (id == "Coins") row.Owner().SetSiblingIndex(0);
        row.alpha = 0;
        row.shift.y = 28;
        const double delay = 0.2 + rowDelay * rows++;
        _tweens->Fade(row, 1, 0.2).After(delay);
        _tweens->Shift(row, {}, 0.25).With(Ease::CubicOut).After(delay);
    }
    nothing->SetActive(rows == 0);
}

void RegisterRunPopups() {
    Templates::Register<PausePlanetLevelNodeView>("PausePlanetLevelNodeView");
    Templates::Register<PausePopupView>("PausePopupView");
    Templates::Register<OpenPauseViewButton>("OpenPauseViewButton");
    Templates::Register<GameOverPopupView>("GameOverPopupView");
}
