#pragma once
#include "app/config/ConfigReference.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class AudioService;
class Button;
class Element;
class ILevelProgressionEvents;
class ILevelProgressionRepository;
class ILevelProgressionService;
class ILifetimeBoosterService;
class IPauseService;
class IPlanetModeService;
class IShipGameEvents;
class Image;
class Label;
class Scenes;
class ShipService;
class UpgradePurchaseService;
struct CurrencyViewConfig;
struct GameMode;

/// One level on the pause screen's track: reached, or still to come.
class PausePlanetLevelNodeView : public Component {
public:
    Element *normalNodeOn = nullptr, *normalNodeOff = nullptr, *bossNodeOn = nullptr, *bossNodeOff = nullptr;
    Label* level = nullptr;
    FIELDS(normalNodeOn, normalNodeOff, bossNodeOn, bossNodeOff, level)
    void OnCreated() override;
    void Show(int planetLevel, bool isReached, bool isBoss);
};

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
    IShipGameEvents* _shipGameEvents = nullptr;
    IPlanetModeService* _planets = nullptr;
    ILevelProgressionService* _run = nullptr;
    IPauseService* _pause = nullptr;
    const GameMode* _mode = nullptr;
};
class OpenPauseViewButton : public Component {
public:
    NEEDS(_popups)
    void OnStart() override;

private:
    PopupService* _popups = nullptr;
    Subscription _clicked;
};

/// The end of a run: how far it went, what it brought, and the way back.
class GameOverPopupView : public Popup {
public:
    Element *wonTitle = nullptr, *lostTitle = nullptr, *haul = nullptr, *cracks = nullptr, *nothing = nullptr,
            *planetUnlocked = nullptr;
    Image *planet = nullptr, *light = nullptr;
    Label *message = nullptr, *currentText = nullptr, *currentValue = nullptr, *previousText = nullptr,
          *previousValue = nullptr;
    Button *mineMore = nullptr, *mainMenu = nullptr, *nextPlanet = nullptr, *upgradeShip = nullptr;
    std::string haulRow = "RunHaulRow";
    double rowDelay = 0.06;  // one row after another
    FIELDS(wonTitle, lostTitle, haul, cracks, nothing, planetUnlocked, planet, light, message, currentText,
           currentValue, previousText, previousValue, mineMore, mainMenu, nextPlanet, upgradeShip, haulRow, rowDelay)
    NEEDS(_popups, _run, _planets, _audio, _currencies, _templates, _scenes, _progress, _events, _boosters, _upgrades)
    PopupName GetPopupName() const override { return PopupName::GameOver; }
    void Show(const PopupParameters* parameters) override;

private:
    void ShowPlanet(bool isWon);
    void ShowLevels(bool isWon);
    void ShowHaul();
    void ShowButtons(bool isWon);
    void MineMore();
    PopupService* _popups = nullptr;
    ILevelProgressionService* _run = nullptr;
    ILevelProgressionRepository* _progress = nullptr;
    ILevelProgressionEvents* _events = nullptr;
    IPlanetModeService* _planets = nullptr;
    ILifetimeBoosterService* _boosters = nullptr;
    UpgradePurchaseService* _upgrades = nullptr;
    AudioService* _audio = nullptr;
    ConfigReference<CurrencyViewConfig>* _currencies = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
};
void RegisterRunPopups();
