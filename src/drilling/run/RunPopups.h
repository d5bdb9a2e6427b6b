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
class IPlanetModeService;
class Image;
class Label;
class Scenes;
class UpgradePurchaseService;
struct CurrencyViewConfig;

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
