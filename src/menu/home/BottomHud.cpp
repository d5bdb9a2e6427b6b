#include "app/shell/Scenes.h"
#include "backend/reports/Analytics.h"
#include "economy/unlocks/Tutorials.h"
#include "economy/upgrades/Upgrades.h"
#include "economy/wallet/Wallet.h"
#include "engine/ui/Controls.h"
#include "events/weeks/Week.h"
#include "modes/hub/Adventure.h"
#include "passes/GrowthFunds.h"
#include "passes/MonthlyPass.h"
#include "planets/data/PlanetServices.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/Merging.h"
#include "power/equipment/SlotGroupUpgrades.h"
#include "power/ships/ShipStatService.h"
#include "power/upgrades/SkillTree.h"
#include "shop/Merchant.h"
#include "shop/Shop.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/BottomHudEvents.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/popups/PopupViews.h"
#include "ui/widgets/Widgets.h"

namespace {
// ---- the tabs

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

/// Its dot tells that something is free there, or that a key waits for its chest.
class ShopBottomHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups, _shop, _merchant, _cards, _funds, _timers, _wallet)
    HudKey Key() const override { return HudKey::Shop; }
    void OpenPopup(const std::string& metadata) override {
        _popups->Show(PopupName::Shop, ShopPopupParameters(metadata));
    }
    void ClosePopup() override { _popups->Hide(PopupName::Shop); }
    bool IsButtonAvailable() const override { return _shop->IsUnlocked(); }
    std::string LockedText() const override { return _shop->GetLockedText(); }
    bool HasNews() const override {
        return _shop->HasChestNews() || _shop->HasGemsNews() || _merchant->HasFreeOffer() ||
               _cards->CanClaimAnyDailyReward() || (_funds->IsFeatureUnlocked() && _funds->HasUnclaimedRewards());
    }
    void Watch(std::function<void()> redraw) override;

private:
    PopupService* _popups = nullptr;
    ShopService* _shop = nullptr;
    MerchantOffersService* _merchant = nullptr;
    MonthlyPassService* _cards = nullptr;
    GrowthFundService* _funds = nullptr;
    TimerEvents* _timers = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    Subscriptions _subscriptions;
};

void ShopBottomHUDButton::Watch(std::function<void()> redraw) {
    if (_funds->IsFeatureUnlocked()) _funds->UpdateAllGrowthFunds();  // the last run may have reached something
    const auto tell = [redraw](const auto&) { redraw(); };
    _subscriptions += _merchant->OnChanged.Subscribe(redraw);
    _subscriptions += _cards->OnChanged.Subscribe(redraw);
    _subscriptions += _timers->OnTimerSpawned.Subscribe(tell);
    _subscriptions += _timers->OnTimerDespawned.Subscribe(tell);
    _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe(tell);
}

/// Its dot tells of a new planet, which the page then shows first.
class HomeBottomHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups, _planets, _tabs, _normal, _hard)
    HudKey Key() const override { return HudKey::Home; }
    void OpenPopup(const std::string&) override { _popups->Show(PopupName::Title); }
    void ClosePopup() override;
    bool HasNews() const override { return _planets->GetLastSessionUnlockedPlanet() > 0; }
    void Watch(std::function<void()> redraw) override;

private:
    PopupService* _popups = nullptr;
    IPlanetModeService* _planets = nullptr;
    BottomHudEvents* _tabs = nullptr;
    PlanetEvents* _normal = nullptr;
    PlanetHardEvents* _hard = nullptr;
    Subscriptions _subscriptions;
};

void HomeBottomHUDButton::ClosePopup() {
    if (_popups->IsShowing(PopupName::Title)) _popups->Hide(PopupName::Title);
}

void HomeBottomHUDButton::Watch(std::function<void()> redraw) {
    _subscriptions += _tabs->OnKeyOpened.Signal().Subscribe(redraw);
    // the page has shown it
    _subscriptions += _normal->OnPlanetSelected().Signal().Subscribe(redraw);
    _subscriptions += _hard->OnPlanetSelected().Signal().Subscribe(redraw);
}

/// The home of an event's own menu.
class EventHomeBottomHUDButton : public BottomHUDButton {
public:
    PopupName popup = PopupName::VoidBreakerMenu;
    FIELDS_WITH(BottomHUDButton, popup)
    NEEDS(_popups)
    HudKey Key() const override { return HudKey::Home; }
    void OpenPopup(const std::string&) override { _popups->Show(popup); }
    void ClosePopup() override {
        if (_popups->IsShowing(popup)) _popups->Hide(popup);
    }

private:
    PopupService* _popups = nullptr;
};

/// Its dot tells that an upgrade can be bought, and will still serve.
class SkillTreeBottomHUDButton : public BottomHUDButton {
public:
    PopupName popup = PopupName::SkillTree;  // events have trees of their own
    FIELDS_WITH(BottomHUDButton, popup)
    NEEDS(_popups, _purchases, _upgrades, _wallet, _timers, _services)
    HudKey Key() const override { return HudKey::Upgrades; }
    void OpenPopup(const std::string& metadata) override;
    void ClosePopup() override { _popups->Hide(popup); }
    bool HasNews() const override {
        const Week* week = _services->TryGet<Week>();
        return (!week || week->IsOpen()) && _purchases->CanBuyAnyUpgradeInAnyGroup();
    }
    void Watch(std::function<void()> redraw) override;

private:
    PopupService* _popups = nullptr;
    UpgradePurchaseService* _purchases = nullptr;
    UpgradesEvents* _upgrades = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    TimerEvents* _timers = nullptr;
    Container* _services = nullptr;
    Subscriptions _subscriptions;
};

void SkillTreeBottomHUDButton::OpenPopup(const std::string& metadata) {
    if (metadata.empty())
        _popups->Show(popup);
    else
        _popups->Show(popup, SkillTreePopupParameters(metadata));
}

void SkillTreeBottomHUDButton::Watch(std::function<void()> redraw) {
    _subscriptions += _upgrades->OnUpgradeChanged.Subscribe([redraw](const auto&) { redraw(); });
    _subscriptions += _timers->OnTimerDespawned.Subscribe([redraw](const auto&) { redraw(); });
    _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe([redraw](const auto&) { redraw(); });
}

/// Its dot tells of new items, its arrow that a slot in use or a ship can be levelled, or something merged.
class EquipmentOpenHUDButton : public BottomHUDButton {
public:
    NEEDS(_popups, _unlocks, _config, _equipment, _upgrades, _merging, _ships, _events, _shipEvents, _wallet)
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
    EquipmentMergeService* _merging = nullptr;
    ShipStatService* _ships = nullptr;
    EquipmentEvents* _events = nullptr;
    ShipStatEvents* _shipEvents = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    Subscriptions _subscriptions;
};

bool EquipmentOpenHUDButton::IsButtonAvailable() const {
    return _unlocks->IsUnlocked((*_config)->Conditions, AnonymousEntry("EquipmentTutorialUnlockConfig"));
}

std::string EquipmentOpenHUDButton::LockedText() const {
    return _unlocks->GetLockedConditionsDescription((*_config)->Conditions,
                                                    AnonymousEntry("EquipmentTutorialUnlockConfig"));
}

bool EquipmentOpenHUDButton::HasNews() const {
    const auto items = _equipment->Equipment().GetAllItems();
    return std::any_of(items.begin(), items.end(), [](const ItemRef& item) { return !item->IsViewed; });
}

bool EquipmentOpenHUDButton::HasGain() const {
    if (HasNews()) return false;
    const auto used = _equipment->Loadout().GetEquippedSlotGroups();
    return std::any_of(used.begin(), used.end(),
                       [this](const SlotGroup* group) { return _upgrades->HaveEnoughResourcesToUpgrade(*group); }) ||
           _ships->CanUpgradeAnyShip() || _merging->CanMergeAny(_equipment->Equipment().GetAllItems());
}

void EquipmentOpenHUDButton::Watch(std::function<void()> redraw) {
    const auto tell = [redraw](const auto&) { redraw(); };
    _subscriptions += _events->OnEquipmentChanged.Subscribe(redraw);
    _subscriptions += _events->OnItemsMarkedAsViewed.Subscribe(redraw);
    _subscriptions += _events->OnItemEquipped.Subscribe(tell);
    _subscriptions += _events->OnItemUnequipped.Subscribe(tell);
    _subscriptions += _events->OnSlotGroupUpgraded.Subscribe(tell);  // the next level costs more
    _subscriptions += _shipEvents->OnShipUnlocked.Subscribe(tell);
    _subscriptions += _shipEvents->OnShipLevelIncreased.Subscribe(tell);
    _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe(tell);
}

/// There as soon as one adventure is open; its dot tells that one of them waits.
class AdventuresBottomHudButton : public BottomHUDButton {
public:
    NEEDS(_popups, _services, _wallet)
    HudKey Key() const override { return HudKey::Adventures; }
    void OpenPopup(const std::string&) override { _popups->Show(PopupName::Adventures); }
    void ClosePopup() override { _popups->Hide(PopupName::Adventures); }
    bool IsButtonAvailable() const override { return IsAny(&IAdventure::IsUnlocked); }
    std::string LockedText() const override;
    bool HasNews() const override { return IsAny(&IAdventure::HasNews); }
    void Watch(std::function<void()> redraw) override {
        _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe([redraw](const auto&) { redraw(); });
        for (const IAdventure* adventure : _services->GetAll<IAdventure>())
            if (const Stream<>* changes = adventure->Changes()) _subscriptions += changes->Subscribe(redraw);
    }

private:
    /// Some of those that have a card.
    bool IsAny(bool (IAdventure::*what)() const) const;
    PopupService* _popups = nullptr;
    Container* _services = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    Subscriptions _subscriptions;
};

bool AdventuresBottomHudButton::IsAny(bool (IAdventure::*what)() const) const {
    const auto all = _services->GetAll<IAdventure>();
    return std::any_of(all.begin(), all.end(), [&](const IAdventure* adventure) {
        return adventure->GetPlace() == PopupName::None && _services->Get<PopupWrapper>().Find(adventure->GetMenu()) &&
               (adventure->*what)();
    });
}

std::string AdventuresBottomHudButton::LockedText() const {
    for (const IAdventure* adventure : _services->GetAll<IAdventure>())
        if (adventure->GetMenu() == PopupName::PilotFight) return adventure->GetUnlockConfigDescription();
    return {};
}

// ---- the bar

/// The bar at the bottom of a menu scene. One tab is open; the first one opens when somebody forces it.
class BottomHUDView : public Component {
public:
    NEEDS(_events, _popups, _tweens)
    void OnCreated() override;
    void OnStart() override;
    void OpenHudButtonClicked(HudKey key, const std::string& metadata);
    void ToggleHudButtonClicked(HudKey key) { OpenHudButtonClicked(key, {}); }

private:
    void ShowMarks(int tab);
    BottomHudEvents* _events = nullptr;
    PopupService* _popups = nullptr;
    Tweens* _tweens = nullptr;
    std::vector<BottomHUDButton*> _buttons;
    BottomHUDButton* _activeButton = nullptr;
    int _tab = -1;  // whose page is open; a tapped bar has moved on before
    Subscriptions _subscriptions;
};

void BottomHUDView::OnCreated() {
    TabBar& bar = *Get<TabBar>();
    _buttons = Owner().GetAll<BottomHUDButton>();
    std::vector<std::string> titles;
    for (const BottomHUDButton* button : _buttons) {
        titles.push_back(button->title);
        bar.icons.push_back(button->icon);
    }
    bar.selected = -1;
    bar.SetKeys(std::move(titles));
    _subscriptions += bar.chosen.Subscribe([this](int tab) { ToggleHudButtonClicked(_buttons[size_t(tab)]->Key()); });
    _subscriptions +=
        bar.lockedTapped.Subscribe([this](int tab) { ToastHelper::Show(_buttons[size_t(tab)]->LockedText()); });
    _subscriptions += _events->ForceKey.Subscribe(
        [this](const BottomHudData& tab) { OpenHudButtonClicked(tab.ButtonKey, tab.Metadata); });
}

/// By now it is known which lessons are done: tabs wait for some.
void BottomHUDView::OnStart() {
    for (int i = 0; i < int(_buttons.size()); i++) {
        Get<TabBar>()->SetLocked(i, !_buttons[size_t(i)]->IsButtonAvailable());
        ShowMarks(i);
        _buttons[size_t(i)]->Watch([this, i] { ShowMarks(i); });
    }
}

void BottomHUDView::ShowMarks(int tab) {
    const BottomHUDButton& button = *_buttons[size_t(tab)];
    const bool isAvailable = button.IsButtonAvailable();
    Get<TabBar>()->SetMark(tab, isAvailable && button.HasNews());
    Get<TabBar>()->SetGain(tab, isAvailable && button.HasGain());
}

void BottomHUDView::OpenHudButtonClicked(HudKey key, const std::string& metadata) {
    if (_activeButton && _activeButton->Key() == key && metadata.empty()) return;
    if (_activeButton) _activeButton->ClosePopup();
    const auto found =
        std::find_if(_buttons.begin(), _buttons.end(), [key](const auto* button) { return button->Key() == key; });
    _activeButton = found == _buttons.end() ? nullptr : *found;
    const int tab = _activeButton ? int(found - _buttons.begin()) : -1, before = std::exchange(_tab, tab);
    Get<TabBar>()->Select(tab, false);
    if (!_activeButton) return;
    _events->OnKeyOpened.Raise({key, metadata});
    _activeButton->OpenPopup(metadata);
    if (Popup* page = _popups->Top(); page && before >= 0 && before != tab)
        SlideIn(*_tweens, *page->Get<Element>(), tab > before ? 1 : -1);
}

/// The way home from every other tab. At home the player's own picture stands in its place.
class BackButtonView : public Component {
public:
    Button* goHome = nullptr;
    Element* player = nullptr;
    FIELDS(goHome, player)
    NEEDS(_tabs, _analytics)
    void OnCreated() override;

private:
    BottomHudEvents* _tabs = nullptr;
    AnalyticsEventsSender* _analytics = nullptr;
    Subscriptions _subscriptions;
};

void BackButtonView::OnCreated() {
    _subscriptions += _tabs->OnKeyOpened.Subscribe([this](const BottomHudData& tab) {
        goHome->SetActive(tab.ButtonKey != HudKey::Home);
        player->SetActive(tab.ButtonKey == HudKey::Home);
    });
    _subscriptions += goHome->clicked.Subscribe([this] {
        _tabs->ForceKey.Raise({HudKey::Home, ""});
        _analytics->RecordEvent("exit_button_tap");
    });
}

/// After a run there is something to spend.
class EventMenuController : public Component {
public:
    std::string run;  // the scene of the event's runs
    FIELDS(run)
    NEEDS(_tabs, _scenes)
    void OnStart() override {
        _tabs->ForceKey.Raise({_scenes->PreviousSceneName == run ? HudKey::Upgrades : HudKey::Home, ""});
    }

private:
    BottomHudEvents* _tabs = nullptr;
    GameSceneHelper* _scenes = nullptr;
};

/// Opens the tab that belongs to where the player comes from.
class MainMenuController : public Component {
public:
    NEEDS(_tabs, _scenes, _planets, _tutorials, _services, _popups)
    void OnStart() override;

private:
    bool IsRaidersLessonDue() const;
    BottomHudEvents* _tabs = nullptr;
    GameSceneHelper* _scenes = nullptr;
    IPlanetModeService* _planets = nullptr;
    ITutorialRepository* _tutorials = nullptr;
    Container* _services = nullptr;
    PopupService* _popups = nullptr;
};

void MainMenuController::OnStart() {
    constexpr int UpgradesLesson = 4;
    if (!_tutorials->GetTutorialComplete(TutorialType::StartTutorial) &&
        _tutorials->GetTutorialStepComplete(TutorialType::StartTutorial) == UpgradesLesson)
        return _tabs->ForceKey.Raise({HudKey::Upgrades, "Defence"});
    constexpr int FirstWeaponLesson = 1;  // it begins with the rewards of the first planet
    if (!_tutorials->GetTutorialComplete(TutorialType::EquipmentTutorial) &&
        _tutorials->GetTutorialStepComplete(TutorialType::EquipmentTutorial) == FirstWeaponLesson) {
        _planets->SetSelectedPlanet(0);
        _planets->SetLastSessionUnlockedPlanet(0);
        return _tabs->ForceKey.Raise({HudKey::Home, ""});
    }
    if (IsRaidersLessonDue()) return _tabs->ForceKey.Raise({HudKey::Home, ""});
    for (const IAdventure* adventure : _services->GetAll<IAdventure>())
        if (adventure->GetScene() == _scenes->PreviousSceneName) {
            _tabs->ForceKey.Raise({adventure->GetTab(), ""});
            const PopupName place = adventure->GetPlace();
            if (place != PopupName::None && !adventure->IsUnlocked()) return;  // that door has closed meanwhile
            if (place != PopupName::None) _popups->Show(place);
            _popups->Show(adventure->GetMenu());
            return;
        }
    const bool comesFromRun = _scenes->PreviousSceneName == SceneNames::CampaignMode;
    _tabs->ForceKey.Raise(
        {comesFromRun && _planets->GetCurrentMode() == Mode::Normal ? HudKey::Upgrades : HudKey::Home, ""});
}

/// It leads from home to the first fight.
bool MainMenuController::IsRaidersLessonDue() const {
    if (!_tutorials->GetTutorialComplete(TutorialType::EquipmentTutorial) ||
        _tutorials->GetTutorialComplete(TutorialType::CraftingTutorial))
        return false;
    const auto all = _services->GetAll<IAdventure>();
    return std::any_of(all.begin(), all.end(), [](const IAdventure* adventure) {
        return adventure->GetMenu() == PopupName::PilotFight && adventure->IsUnlocked();
    });
}
}  // namespace

void InstallBottomHud(Container& container) { container.Bind<BottomHudEvents>(); }

void RegisterBottomHud() {
    Templates::Register<ShopBottomHUDButton>("ShopBottomHUDButton");
    Templates::Register<HomeBottomHUDButton>("HomeBottomHUDButton");
    Templates::Register<EventHomeBottomHUDButton>("EventHomeBottomHUDButton");
    Templates::Register<EventMenuController>("EventMenuController");
    Templates::Register<SkillTreeBottomHUDButton>("SkillTreeBottomHUDButton");
    Templates::Register<EquipmentOpenHUDButton>("EquipmentOpenHUDButton");
    Templates::Register<AdventuresBottomHudButton>("AdventuresBottomHudButton");
    Templates::Register<BottomHUDView>("BottomHUDView");
    Templates::Register<BackButtonView>("BackButtonView");
    Templates::Register<MainMenuController>("MainMenuController");
}
