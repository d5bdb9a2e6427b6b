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
    _subscriptions += settingsButton->clicked.Subscribe([this] { _popups->Show(PopupName::GameSettings); });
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
    const int last = _planets->GetSelectedMaxPlanetLevel();
    reached->SetText(
        Format(VendrelLocalization::Get(Keys::LevelDiff), {std::min(_run->GetCurrentLevel(), last) + 1, last + 1}));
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

void GameOverPopupView::ShowHaul() {
    for (const auto& [id, amount] : _run->GetLevelResourceCounters()) {
        const CurrencyViewData* view = amount > 0 ? _currencies->Value().GetCurrencyViewData(id) : nullptr;
        if (!view) continue;
        auto& row = _templates->Instantiate<Element>(haulRow, haul->Owner(), _scenes->Services());
        row.Part<Image>("icon").SetPicture(view->Icon);
        row.Part<Image>("icon").tint = view->Color;
        row.Part<Label>("label").SetText(view->GetName());
        if (id == "Coins") row.Owner().SetSiblingIndex(0);
        row.Part<Label>("gain").SetText("+" + NotationHelper::ToNotationFloor(amount));
    }
}

void RegisterRunPopups() {
    Templates::Register<PausePlanetLevelNodeView>("PausePlanetLevelNodeView");
    Templates::Register<PausePopupView>("PausePopupView");
    Templates::Register<OpenPauseViewButton>("OpenPauseViewButton");
    Templates::Register<GameOverPopupView>("GameOverPopupView");
}
