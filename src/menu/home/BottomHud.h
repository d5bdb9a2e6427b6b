#pragma once
#include "economy/upgrades/Upgrades.h"
#include "engine/ui/Controls.h"
#include "planets/data/PlanetServices.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/SlotGroupUpgrades.h"
#include "ui/popups/BottomHudEvents.h"
#include "ui/popups/PopupService.h"

class IPlayerWalletEvents;
class GameSceneHelper;
class ITutorialRepository;

/// One tab, and the page behind it. Stands on the bar, in the order of the tabs.
class BottomHUDButton : public Component {
public:
    std::string title, icon;  // text key and picture
    FIELDS(title, icon)
    virtual HudKey Key() const = 0;
    virtual void OpenPopup(const std::string& metadata) = 0;
    virtual void ClosePopup() = 0;
    virtual bool IsButtonAvailable() const { return true; }
    /// What a tap on a locked tab says.
    virtual std::string LockedText() const { return {}; }
    /// Something new or to collect lies behind it. `Watch` is told to ask again whenever that can have changed.
    virtual bool HasNews() const { return false; }
    /// Nothing new, but something that can be improved.
    virtual bool HasGain() const { return false; }
    virtual void Watch(std::function<void()> /*redraw*/) {}
};
class HomeBottomHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups)
    HudKey Key() const override { return HudKey::Home; }
    void OpenPopup(const std::string&) override { _popups->Show(PopupName::Title); }
    void ClosePopup() override;

private:
    PopupService* _popups = nullptr;
};
/// Its dot tells that an upgrade can be bought.
class SkillTreeBottomHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups, _purchases, _upgrades, _wallet)
    HudKey Key() const override { return HudKey::Upgrades; }
    void OpenPopup(const std::string& metadata) override;
    void ClosePopup() override { _popups->Hide(PopupName::SkillTree); }
    bool HasNews() const override { return _purchases->CanBuyAnyUpgradeInAnyGroup(); }
    void Watch(std::function<void()> redraw) override;

private:
    PopupService* _popups = nullptr;
    UpgradePurchaseService* _purchases = nullptr;
    IUpgradesEvents* _upgrades = nullptr;
    IPlayerWalletEvents* _wallet = nullptr;
    Subscriptions _subscriptions;
};
/// Its dot tells of new items, its arrow that a slot in use can be levelled.
class EquipmentOpenHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups, _unlocks, _config, _equipment, _upgrades, _events, _wallet)
    HudKey Key() const override { return HudKey::Equipment; }
    void OpenPopup(const std::string&) override { _popups->Show(PopupName::Equipment); }
    void ClosePopup() override { _popups->Hide(PopupName::Equipment); }
    bool IsButtonAvailable() const override;
    std::string LockedText() const override;
    bool HasNews() const override;
    bool HasGain() const override;
    void Watch(std::function<void()> redraw) override;

private:
    PopupService* _popups = nullptr;
    FeatureUnlockService* _unlocks = nullptr;
    ConfigReference<EquipmentTutorialUnlockConfig>* _config = nullptr;
    EquipmentService* _equipment = nullptr;
    SlotGroupUpgradeService* _upgrades = nullptr;
    IEquipmentEvents* _events = nullptr;
    IPlayerWalletEvents* _wallet = nullptr;
    Subscriptions _subscriptions;
};

/// The bar at the bottom of a menu scene. One tab is open; the first one opens when somebody forces it.
class BottomHUDView : public Component {
public:
    NEEDS(_events)
    void OnCreated() override;
    void OpenHudButtonClicked(HudKey key, const std::string& metadata);
    void ToggleHudButtonClicked(HudKey key) { OpenHudButtonClicked(key, {}); }

private:
    IBottomHudEvents* _events = nullptr;
    std::vector<BottomHUDButton*> _buttons;
    BottomHUDButton* _activeButton = nullptr;
    Subscriptions _subscriptions;
};

/// Opens the tab that belongs to where the player comes from.
class MainMenuController : public Component {
public:
    NEEDS(_tabs, _scenes, _planets, _tutorials)
    void OnStart() override;

private:
    IBottomHudEvents* _tabs = nullptr;
    GameSceneHelper* _scenes = nullptr;
    IPlanetModeService* _planets = nullptr;
    ITutorialRepository* _tutorials = nullptr;
};
void RegisterBottomHud();
