#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class AdsRepository;
class AudioService;
class Button;
class Element;
class GameOverResourceView;
class ILevelProgressionEvents;
class ILevelProgressionRepository;
class ILevelProgressionService;
class ILifetimeBoosterService;
class IPlanetModeService;
class IPlayerWalletEvents;
class Image;
class Label;
class Scenes;
class ShipStatService;
class UpgradePurchaseService;
struct ShipViewConfig;

/// When films may double what a run has brought.
struct DoubleRewardUnlockConfig : BaseUnlockConfig {};

/// The end of a run: how far it went, what it brought, and the way back.
class GameOverPopupView : public Popup {
public:
    Element *wonTitle = nullptr, *lostTitle = nullptr, *tow = nullptr, *cleared = nullptr, *haul = nullptr,
            *nothing = nullptr, *planetUnlocked = nullptr, *newBest = nullptr, *offer = nullptr, *buttons = nullptr;
    Image *ship = nullptr, *planet = nullptr, *rays = nullptr, *light = nullptr, *nextPicture = nullptr;
    Label *message = nullptr, *currentText = nullptr, *currentValue = nullptr, *previousText = nullptr,
          *previousValue = nullptr, *nextName = nullptr;
    Button *mineMore = nullptr, *mainMenu = nullptr, *nextPlanet = nullptr, *upgradeShip = nullptr,
           *doubleHaul = nullptr, *missOut = nullptr;
    std::string haulRow = "RunHaulRow";
    double rowDelay = 0.06;  // one row after another
    FIELDS(wonTitle, lostTitle, tow, cleared, haul, nothing, planetUnlocked, newBest, ship, planet, rays, light,
           nextPicture, message, currentText, currentValue, previousText, previousValue, nextName, mineMore, mainMenu,
           nextPlanet, upgradeShip, offer, buttons, doubleHaul, missOut, haulRow, rowDelay)
    NEEDS(_popups, _run, _planets, _audio, _templates, _scenes, _progress, _events, _boosters, _upgrades, _ships,
          _shipViews, _wallet, _ads, _unlocks, _unlock)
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
    IPlayerWalletEvents* _wallet = nullptr;
    AdsRepository* _ads = nullptr;
    FeatureUnlockService* _unlocks = nullptr;
    ConfigReference<DoubleRewardUnlockConfig>* _unlock = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
    OrderedMap<std::string, GameOverResourceView*> _rows;
};
