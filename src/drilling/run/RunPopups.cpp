#include "app/config/ConfigReference.h"
#include "app/shell/GameMode.h"
#include "combat/ship/Pause.h"
#include "combat/ship/ShipEvents.h"
#include "drilling/run/HaulRow.h"
#include "drilling/run/RunState.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/upgrades/Upgrades.h"
#include "economy/wallet/Wallet.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Texts.h"
#include "planets/data/PlanetServices.h"
#include "power/boosters/LifetimeBoosters.h"
#include "store/films/Films.h"
#include "store/films/RewardedAdButton.h"
#include "ui/audio/Audio.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

namespace {
// ---- pause

/// One level on the pause screen's track: reached, or still to come.
class PausePlanetLevelNodeView : public Component {
public:
    Element *normalNodeOn = nullptr, *normalNodeOff = nullptr, *bossNodeOn = nullptr, *bossNodeOff = nullptr;
    Label* level = nullptr;
    FIELDS(normalNodeOn, normalNodeOff, bossNodeOn, bossNodeOff, level)
    void OnCreated() override;
    void Show(int planetLevel, bool isReached, bool isBoss);
};

void PausePlanetLevelNodeView::OnCreated() {
    for (Element* each : {normalNodeOn, normalNodeOff, bossNodeOn, bossNodeOff}) each->SetActive(false);
    level->SetText("");
}

void PausePlanetLevelNodeView::Show(int planetLevel, bool isReached, bool isBoss) {
    level->SetText(std::to_string(planetLevel + 1));
    (isBoss ? bossNodeOn : normalNodeOn)->SetActive(isReached);
    (isBoss ? bossNodeOff : normalNodeOff)->SetActive(!isReached);
}

/// Time stands still while it is open. Leaving the run ends it.
class PausePopupView : public Popup {
public:
    Button *continueButton = nullptr, *quitButton = nullptr, *cancelQuitButton = nullptr, *confirmQuitButton = nullptr;
    Element *exitGameContainer = nullptr, *levelContainer = nullptr, *choices = nullptr;
    class Bar* planetLevelSlider = nullptr;
    Label *planetNumber = nullptr, *planetName = nullptr;
    std::vector<PausePlanetLevelNodeView*> node;  // the last one is for the boss
    FIELDS(continueButton, quitButton, cancelQuitButton, confirmQuitButton, exitGameContainer, levelContainer, choices,
           planetLevelSlider, planetNumber, planetName, node)
    NEEDS(_popups, _shipGameEvents, _planets, _run, _pause, _mode)
    PopupName GetPopupName() const override { return PopupName::Pause; }
    void Show() override;

private:
    void Draw();
    void DrawLevels();
    void AskToQuit(bool asks);
    void Close();
    PopupService* _popups = nullptr;
    ShipGameEvents* _shipGameEvents = nullptr;
    IPlanetModeService* _planets = nullptr;
    ILevelProgressionService* _run = nullptr;
    IPauseService* _pause = nullptr;
    const GameMode* _mode = nullptr;
};

void PausePopupView::Show() {
    Popup::Show();
    _subscriptions += continueButton->clicked.Subscribe([this] { Close(); });
    _subscriptions += quitButton->clicked.Subscribe([this] { AskToQuit(true); });
    _subscriptions += cancelQuitButton->clicked.Subscribe([this] { AskToQuit(false); });
    _subscriptions += confirmQuitButton->clicked.Subscribe([this] {
        ShipGameEvents& ship = *_shipGameEvents;
        Close();
        ship.OnForceShipKill.Raise();
    });
    _subscriptions += _pause->Pause();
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
    const std::string name = _planets->GetSelectedPlanetViewData().GetPlanetName();
    levelContainer->SetActive(_mode->hasLevels);
    planetNumber->SetActive(_mode->hasLevels);
    planetName->SetText(_mode->titleKey ? Texts::Get(_mode->titleKey) : name);
    if (!_mode->hasLevels) return;
    planetNumber->SetText(Format(Texts::Get(Keys::PlanetTitle), {_planets->GetSelectedPlanetId() + 1, name}));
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

class OpenPauseViewButton : public Component {
public:
    NEEDS(_popups)
    void OnStart() override;

private:
    PopupService* _popups = nullptr;
    Subscription _clicked;
};

void OpenPauseViewButton::OnStart() {
    _clicked = Get<Button>()->clicked.Subscribe([this] { _popups->Show(PopupName::Pause); });
}

// ---- the end

/// When films may double what a run has brought.
struct DoubleRewardUnlockConfig : BaseUnlockConfig {};

/// The end of a run: how far it went, what it brought, and the way back.
class GameOverPopupView : public Popup {
public:
    Element *wonTitle = nullptr, *lostTitle = nullptr, *tow = nullptr, *cleared = nullptr, *haul = nullptr,
            *nothing = nullptr, *planetUnlocked = nullptr, *offer = nullptr, *buttons = nullptr;
    std::vector<Element*> newBest;  // what marks a new record
    Image *planet = nullptr, *rays = nullptr, *light = nullptr, *nextPicture = nullptr;
    Label *message = nullptr, *currentText = nullptr, *currentValue = nullptr, *previousText = nullptr,
          *previousValue = nullptr, *nextName = nullptr;
    Button *mineMore = nullptr, *mainMenu = nullptr, *nextPlanet = nullptr, *upgradeShip = nullptr,
           *doubleHaul = nullptr, *missOut = nullptr;
    std::string haulRow = "RunHaulRow";
    double rowDelay = 0.06;  // one row after another
    FIELDS(wonTitle, lostTitle, tow, cleared, haul, nothing, planetUnlocked, newBest, planet, rays, light, nextPicture,
           message, currentText, currentValue, previousText, previousValue, nextName, mineMore, mainMenu, nextPlanet,
           upgradeShip, offer, buttons, doubleHaul, missOut, haulRow, rowDelay)
    NEEDS(_popups, _run, _planets, _audio, _templates, _scenes, _progress, _events, _boosters, _upgrades, _wallet, _ads,
          _unlocks, _unlock)
    PopupName GetPopupName() const override { return PopupName::GameOver; }
    void Show(const PopupParameters* parameters) override;

private:
    void ShowPlanet(bool isWon);
    void ShowLevels(bool isWon);
    void ShowHaul();
    /// A film doubles what the run has brought; the ways on wait for the answer.
    void OfferToDouble();
    void EndOffer();
    void DoubleHaul();
    void ShowButtons(bool isWon);
    /// To grow comes before another try.
    void ShowNextStep();
    void MineMore();
    PopupService* _popups = nullptr;
    ILevelProgressionService* _run = nullptr;
    ILevelProgressionRepository* _progress = nullptr;
    LevelProgressionEvents* _events = nullptr;
    IPlanetModeService* _planets = nullptr;
    ILifetimeBoosterService* _boosters = nullptr;
    UpgradePurchaseService* _upgrades = nullptr;
    AudioService* _audio = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    AdsRepository* _ads = nullptr;
    FeatureUnlockService* _unlocks = nullptr;
    ConfigReference<DoubleRewardUnlockConfig>* _unlock = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
    OrderedMap<std::string, GameOverResourceView*> _rows;
};

void GameOverPopupView::Show(const PopupParameters* parameters) {
    const bool isWon = dynamic_cast<const GameFinishPopupParameters&>(*parameters).GameWon;
    _audio->TryPlay(isWon ? AudioIds::StateWin : AudioIds::StateLose);
    wonTitle->SetActive(isWon);
    lostTitle->SetActive(!isWon);
    ShowPlanet(isWon);
    ShowLevels(isWon);
    ShowHaul();
    ShowButtons(isWon);
    OfferToDouble();
    Popup::Show(parameters);
}

void GameOverPopupView::ShowPlanet(bool isWon) {
    const PlanetViewData& view = _planets->GetSelectedPlanetViewData();
    tow->SetActive(!isWon);
    cleared->SetActive(isWon);
    planet->SetPicture(view.PlanetSprite);
    rays->tint = light->tint = isWon ? view.CoreColor : Colour::Hex(0xFFB23D);
    planetUnlocked->SetActive(_run->HasUnlockedNewPlanet());
    if (!_run->HasUnlockedNewPlanet()) return;
    const PlanetViewData& next = _planets->GetPlanetViewConfig().GetPlanetData(_planets->GetSelectedPlanetId() + 1);
    nextPicture->SetPicture(next.PlanetSprite);
    nextName->SetText(next.GetPlanetName());
}

void GameOverPopupView::ShowLevels(bool isWon) {
    if (isWon)
        message->SetText(Format(Texts::Get("CAMPAIGN_GAME_OVER_PLANET_WON_DESC"),
                                {_planets->GetSelectedPlanetViewData().GetPlanetName()}));
    else
        message->SetKey("FIGHT_OVERHEATED_TEXT");
    const int last = _planets->GetSelectedMaxPlanetLevel(), current = _run->GetCurrentLevel();
    for (Element* each : newBest) each->SetActive(current > _run->GetInitialHighestLevel());
    if (current > last && _planets->GetCurrentMode() != Mode::Normal) {  // done: now it is about time
        const int time = int(_progress->GetTimePlayed()),
                  best = _planets->GetPlanetRepository().GetBestTime(_planets->GetSelectedPlanetId());
        currentText->SetKey("CAMPAIGN_GAME_OVER_CURRENT_TIME");
        previousText->SetKey("CAMPAIGN_GAME_OVER_BEST_TIME");
        currentValue->SetText(TimeTexts::ToCountdownString(time));
        previousValue->SetText(TimeTexts::ToCountdownString(best > 0 ? std::min(best, time) : time));
        return;
    }
    const auto number = [last](int level) {
        return level > last ? Texts::Get(Keys::Max) : Format("{0} / {1}", {level + 1, last + 1});
    };
    currentText->SetKey("CAMPAIGN_GAME_OVER_REACHED_LEVEL");
    previousText->SetKey("CAMPAIGN_GAME_OVER_HIGHEST_LEVEL");
    currentValue->SetText(number(current));
    previousValue->SetText(number(std::max(current, _run->GetInitialHighestLevel())));
}

void GameOverPopupView::ShowButtons(bool isWon) {
    const bool isHard = _planets->GetCurrentMode() == Mode::Hard, isNew = _run->HasUnlockedNewPlanet();
    mainMenu->SetActive(isWon || isHard);
    upgradeShip->SetActive(!isWon && !isHard);
    nextPlanet->SetActive(isNew);
    mineMore->SetActive(!isNew);
    for (Button* leave : {mainMenu, upgradeShip})
        _subscriptions += leave->clicked.Subscribe([this] {
            ILevelProgressionService& run = *_run;
            _popups->Hide(*this);
            run.GoToModeMenu();
        });
    _subscriptions += mineMore->clicked.Subscribe([this] { MineMore(); });
    _subscriptions += nextPlanet->clicked.Subscribe([this] {
        _planets->SetSelectedPlanet(_planets->GetSelectedPlanetId() + 1);
        MineMore();
    });
}

void GameOverPopupView::ShowNextStep() {
    if (!upgradeShip->Owner().IsActiveSelf() || !_upgrades->CanBuyAnyUpgradeInAnyGroup()) return;
    upgradeShip->SetKind("gold");
    upgradeShip->glows = true;
    mineMore->SetKind("blue");
}

void GameOverPopupView::MineMore() {
    ILevelProgressionService& run = *_run;
    _popups->Hide(*this);
    run.PrepareNewMatch();
    run.GoToLevel();
}

void GameOverPopupView::ShowHaul() {
    const auto owned = _run->GetTotalResourceCounters();
    const double booster = _boosters->GetBooster(LifetimeBoosterType::ResourceMultiplier);
    for (const auto& [id, amount] : _run->GetLevelResourceCounters()) {
        if (amount < 1) continue;
        auto& row = _templates->Instantiate<GameOverResourceView>(haulRow, haul->Owner(), _scenes->Services());
        if (!row.Init(id, amount / booster, owned.Get(id))) {
            row.Owner().Destroy();
            continue;
        }
        row.ShowMultiplier(booster);
        if (id == "Coins") row.Owner().SetSiblingIndex(0);
        auto& line = *row.Get<Element>();
        line.alpha = 0;
        line.shift.y = 28;
        const double delay = 0.2 + rowDelay * double(_rows.Size());
        _tweens->Fade(line, 1, 0.2).After(delay);
        _tweens->Shift(line, {}, 0.25).With(Ease::CubicOut).After(delay);
        _rows[id] = &row;
    }
    nothing->SetActive(_rows.IsEmpty());
}

void GameOverPopupView::OfferToDouble() {
    buttons->SetActive(false);
    if (_rows.IsEmpty() || !_unlocks->IsUnlocked((*_unlock)->Conditions, AnonymousEntry("DoubleRewardAdView")))
        return EndOffer();
    if (_ads->GetNoAdsActive()) {
        EndOffer();
        return DoubleHaul();
    }
    offer->SetActive(true);
    _subscriptions += missOut->clicked.Subscribe([this] { EndOffer(); });
    _subscriptions += doubleHaul->Get<RewardedAdButtonView>()->OnRewardedAdReceiveReward.Subscribe([this] {
        EndOffer();
        DoubleHaul();
    });
}

void GameOverPopupView::EndOffer() {
    offer->SetActive(false);
    buttons->SetActive(true);
    ShowNextStep();
    _events->OnDoubleResourceHide.Raise();
}

void GameOverPopupView::DoubleHaul() {
    // without a source: the run's own counters do not grow
    for (const auto& [id, amount] : _run->GetLevelResourceCounters())
        _wallet->OnCurrencyCollected.Raise(ResourceCollectedEvent(id, amount));
    const auto owned = _run->GetTotalResourceCounters();
    const double times = 2 * _boosters->GetBooster(LifetimeBoosterType::ResourceMultiplier);
    double delay = 0.2;
    for (const auto& [id, row] : _rows) row->Multiply(times, owned.Get(id), delay += rowDelay);
    ShowNextStep();
    _audio->TryPlay(AudioIds::RewardUnlock);
    HapticsHelper::Play(HapticIds::LuckyDraw);
}
}  // namespace

void InstallRunPopups(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<DoubleRewardUnlockConfig>(container);
}

void RegisterRunPopups() {
    Templates::Register<PausePlanetLevelNodeView>("PausePlanetLevelNodeView");
    Templates::Register<PausePopupView>("PausePopupView");
    Templates::Register<OpenPauseViewButton>("OpenPauseViewButton");
    Templates::Register<GameOverPopupView>("GameOverPopupView");
}
