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
class ShipStatService;
class UpgradePurchaseService;
struct CurrencyViewConfig;
struct ShipViewConfig;

/// The end of a run: how far it went, what it brought, and the way back.
class GameOverPopupView : public Popup {
public:
    Element *wonTitle = nullptr, *lostTitle = nullptr, *tow = nullptr, *cleared = nullptr, *haul = nullptr,
            *nothing = nullptr, *planetUnlocked = nullptr, *newBest = nullptr;
    Image *ship = nullptr, *planet = nullptr, *rays = nullptr, *light = nullptr, *nextPicture = nullptr;
    Label *message = nullptr, *currentText = nullptr, *currentValue = nullptr, *previousText = nullptr,
          *previousValue = nullptr, *nextName = nullptr;
    Button *mineMore = nullptr, *mainMenu = nullptr, *nextPlanet = nullptr, *upgradeShip = nullptr;
    std::string haulRow = "RunHaulRow";
    double rowDelay = 0.06;  // one row after another
    FIELDS(wonTitle, lostTitle, tow, cleared, haul, nothing, planetUnlocked, newBest, ship, planet, rays, light,
           nextPicture, message, currentText, currentValue, previousText, previousValue, nextName, mineMore, mainMenu,
           nextPlanet, upgradeShip, haulRow, rowDelay)
    NEEDS(_popups, _run, _planets, _audio, _currencies, _templates, _scenes, _progress, _events, _boosters, _upgrades,
          _ships, _shipViews)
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
    ShipStatService* _ships = nullptr;
    ConfigReference<ShipViewConfig>* _shipViews = nullptr;
    AudioService* _audio = nullptr;
    ConfigReference<CurrencyViewConfig>* _currencies = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
};
