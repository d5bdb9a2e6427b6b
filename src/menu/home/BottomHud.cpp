#include "menu/home/BottomHud.h"

#include "economy/unlocks/Tutorials.h"
#include "economy/wallet/Wallet.h"
#include "power/upgrades/SkillTree.h"
#include "ui/feedback/Toasts.h"

// ---- the tabs

void HomeBottomHUDButton::ClosePopup() {
    if (_popups->IsShowing(PopupName::Title)) _popups->Hide(PopupName::Title);
}

void SkillTreeBottomHUDButton::OpenPopup(const std::string& metadata) {
    if (metadata.empty())
        _popups->Show(PopupName::SkillTree);
    else
        _popups->Show(PopupName::SkillTree, SkillTreePopupParameters(metadata));
}
void SkillTreeBottomHUDButton::Watch(std::function<void()> redraw) {
    _subscriptions += _upgrades->OnUpgradeChanged.Subscribe([redraw](const auto&) { redraw(); });
    _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe([redraw](const auto&) { redraw(); });
}

bool EquipmentOpenHUDButton::IsButtonAvailable() const {
    return _unlocks->IsUnlocked((*_config)->Conditions, AnonymousEntry("EquipmentTutorialUnlockConfig"));
}
std::string EquipmentOpenHUDButton::LockedText() const {
    return _unlocks->GetLockedConditionsDescription((*_config)->Conditions, LogicGate::OR,
                                                    AnonymousEntry("EquipmentTutorialUnlockConfig"));
}
bool EquipmentOpenHUDButton::HasNews() const {
    const auto& items = _equipment->Equipment().Items;
    return std::any_of(items.begin(), items.end(), [](const ItemRef& item) { return !item->IsViewed; });
}
bool EquipmentOpenHUDButton::HasGain() const {
    const auto used = _equipment->Loadout().GetEquippedSlotGroups();
    return !HasNews() && std::any_of(used.begin(), used.end(), [this](const SlotGroup* group) {
        return group->CanLevel() && !group->IsMaxLevel() && _upgrades->HaveEnoughResourcesToUpgrade(*group);
    });
}
void EquipmentOpenHUDButton::Watch(std::function<void()> redraw) {
    const auto tell = [redraw](const auto&) { redraw(); };
    _subscriptions += _events->OnEquipmentChanged.Subscribe(redraw);
    _subscriptions += _events->OnItemsMarkedAsViewed.Subscribe(redraw);
    _subscriptions += _events->OnItemEquipped.Subscribe(tell);
    _subscriptions += _events->OnItemUnequipped.Subscribe(tell);
    _subscriptions += _wallet->OnPlayerWalletUpdated.Subscribe(tell);
}

// ---- the bar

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
    for (int i = 0; i < int(_buttons.size()); i++) {
        BottomHUDButton* button = _buttons[size_t(i)];
        bar.SetLocked(i, !button->IsButtonAvailable());
        const auto redraw = [&bar, button, i] {
            const bool isAvailable = button->IsButtonAvailable();
            bar.SetMark(i, isAvailable && button->HasNews());
            bar.SetGain(i, isAvailable && button->HasGain());
        };
        redraw();
        button->Watch(redraw);
    }
    _subscriptions += bar.chosen.Subscribe([this](int tab) { ToggleHudButtonClicked(_buttons[size_t(tab)]->Key()); });
    _subscriptions +=
        bar.lockedTapped.Subscribe([this](int tab) { ToastHelper::Show(_buttons[size_t(tab)]->LockedText()); });
    _subscriptions += _events->ForceKey.Subscribe(
        [this](const BottomHudData& tab) { OpenHudButtonClicked(tab.ButtonKey, tab.Metadata); });
}

void BottomHUDView::OpenHudButtonClicked(HudKey key, const std::string& metadata) {
    if (_activeButton && _activeButton->Key() == key) return;
    if (_activeButton) _activeButton->ClosePopup();
    const auto found =
        std::find_if(_buttons.begin(), _buttons.end(), [key](const auto* button) { return button->Key() == key; });
    _activeButton = found == _buttons.end() ? nullptr : *found;
    Get<TabBar>()->Select(_activeButton ? int(found - _buttons.begin()) : -1, false);
    if (!_activeButton) return;
    _events->OnKeyOpened.Raise({key, metadata});
    _activeButton->OpenPopup(metadata);
}

void MainMenuController::OnStart() {
    constexpr int UpgradesLesson = 4;
    if (!_tutorials->GetTutorialComplete(TutorialType::StartTutorial) &&
        _tutorials->GetTutorialStepComplete(TutorialType::StartTutorial) == UpgradesLesson)
        return _tabs->ForceKey.Raise({HudKey::Upgrades, "Defence"});
    const bool comesFromRun = _scenes->PreviousSceneName == SceneNames::CampaignMode;
    _tabs->ForceKey.Raise(
        {comesFromRun && _planets->GetCurrentMode() == Mode::Normal ? HudKey::Upgrades : HudKey::Home, ""});
}

void InstallBottomHud(Container& container) { container.Bind<BottomHudEvents>(); }
void RegisterBottomHud() {
    Templates::Register<HomeBottomHUDButton>("HomeBottomHUDButton");
    Templates::Register<SkillTreeBottomHUDButton>("SkillTreeBottomHUDButton");
    Templates::Register<EquipmentOpenHUDButton>("EquipmentOpenHUDButton");
    Templates::Register<BottomHUDView>("BottomHUDView");
    Templates::Register<MainMenuController>("MainMenuController");
}
