#include "power/equipment/EquipmentScreen.h"

#include "power/equipment/ItemPopups.h"
#include "power/equipment/MergeScreen.h"
#include "power/ships/ShipStatService.h"
#include "power/ships/ShipViews.h"
#include "ui/feedback/Toasts.h"
#include "ui/texts/Localization.h"
#include "ui/widgets/Widgets.h"

// ---- which weapon to replace

void EquipmentSwapWeaponView::Show(const ItemRef& item, std::span<SlotView* const> slots) {
    SetActive(true);
    newWeapon->Initialize(item, {.isClickable = false, .canEquip = false, .showsNew = false});
    _taps += keepAll->clicked.Subscribe([this] { OnComplete.Raise(); });
    for (SlotView* slot : slots) {
        slot->SetItemSelect();
        _taps += slot->OnSelect().Subscribe([this, item, slot] {
            _equipment->SwapItem(slot->card->Item(), item);
            OnComplete.Raise();
        });
    }
}
void EquipmentSwapWeaponView::Hide() {
    _taps.Clear();
    SetActive(false);
}

// ---- the page

void EquipmentView::OnCreated() {
    for (SlotView* slot : Owner().GetAll<SlotView>())
        (slot->itemType == ItemType::Weapon ? _weapons : _gear).push_back(slot);
    _subscriptions += _equipWish->Subscribe([this](const ItemRef& item) { TryEquip(item); });
    _subscriptions += swap->OnComplete.Subscribe([this] { ResetAll(); });
    _subscriptions += openMerge->clicked.Subscribe(
        [this] { _popups->Show(PopupName::EquipmentMerge, EquipmentMergePopupViewParameters(true)); });
}

void EquipmentView::Show() {
    ResetAll();
    list->ForceLayout();  // the cards that it makes still tell what is new
    _equipment->MarkEquipmentItemsAsViewed();
    _subscriptions += _events->OnItemEquipped.Subscribe([this](const auto&) { ResetAll(); });
    _subscriptions += _events->OnItemUnequipped.Subscribe([this](const auto&) { ResetAll(); });
    _subscriptions += _events->OnEquipmentChanged.Subscribe([this] { ResetAll(); });
    // another ship may have fewer slots, and its page can open over this one
    _subscriptions += _shipEvents->OnShipEquipped.Subscribe([this](const auto&) { ResetAll(); });
    _subscriptions += _shipEvents->OnShipLevelIncreased.Subscribe([this](const auto&) { ResetAll(); });
    _subscriptions += sort->OnFilterChanged.Subscribe([this] {
        RedrawStorage();
        list->SetOffset(0);
    });
}

Element* EquipmentView::GetFirstSlot() const {
    Object* card = list->CardAt(0);
    return card ? card->Get<Element>() : nullptr;
}

void EquipmentView::ResetAll() {
    swap->Hide();
    storage->SetActive(true);
    RedrawLoadout();
    RedrawStorage();
}

void EquipmentView::RedrawStorage() {
    _stored.clear();
    for (const ItemRef& item : _equipment->Equipment().Items)
        if (!item->IsEquipped) _stored.push_back(item);
    std::stable_sort(_stored.begin(), _stored.end(),
                     [this](const ItemRef& a, const ItemRef& b) { return sort->IsBefore(*a, *b); });
    count->SetText(ToText(_stored.size()));
    nothing->SetActive(_stored.empty());
    list->Show(int(_stored.size()), [this](Object& object, int index) {
        auto& card = *object.Get<EquipmentCardView>();
        card.OnTryItemEquip = _equipWish;
        card.Initialize(_stored[size_t(index)], {});
        card.MarkBetterThanEquipped(IsBetterThanEquipped(*card.Item()));
    });
}

int EquipmentView::WeaponSlots() const { return _ships->GetSelectedShipData().WeaponSlotsCount; }

void EquipmentView::RedrawLoadout() {
    const ShipData& flown = _ships->GetSelectedShipData();
    const ShipViewData& view = (*_shipViews)->GetShipViewData(flown.ShipId);
    shipName->SetText(view.ShipName());
    ship->SetPicture(view.ShipIconBig);
    shipStars->UpdateView(flown.StarsCount());
    if (flown.HasBuiltInWeapon())
        builtIn->SetWeapon(flown.WeaponId);
    else
        builtIn->SetLocked();
    const auto show = [this](SlotView& view, int index) {
        const SlotGroup& group = _equipment->Loadout().GetSlotGroup(NameOf(view.itemType));
        if (const Slot* slot = group.GetSlotByIndex(index))
            view.Initialize(group, *slot);
        else
            view.SetLockedSlot();
    };
    for (int i = 0; i < int(_weapons.size()); i++)
        if (i < WeaponSlots())
            show(*_weapons[size_t(i)], i);
        else
            _weapons[size_t(i)]->SetLockedSlot();
    for (SlotView* slot : _gear) show(*slot, 0);
}

LoadoutComparison EquipmentView::IsBetterThanEquipped(const Item& item) const {
    const SlotGroup& group = _equipment->Loadout().GetSlotGroup(item.Type);
    if (item.Type == Loadout::WeaponKey && group.GetSlotsWithItemsCount() < WeaponSlots())
        return LoadoutComparison::EmptySlot;
    return _equipment->IsBetterThanItemInLoadout(item);
}

void EquipmentView::TryEquip(const ItemRef& item) {
    const int slots = WeaponSlots();
    if (item->Type != Loadout::WeaponKey || slots < 2) return _equipment->EquipItem(item, 0);
    const SlotGroup& weapons = _equipment->Loadout().GetSlotGroup(Loadout::WeaponKey);
    if (const auto twin = weapons.FindIndexByFamilyId(*item)) {
        ToastHelper::Show(VendrelLocalization::Get("EQUIPMENT_WEAPON_REPLACED"));
        return _equipment->EquipItem(item, *twin);
    }
    for (int i = 0; i < slots; i++)
        if (weapons.IsSlotFree(i)) return _equipment->EquipItem(item, i);
    storage->SetActive(false);
    swap->Show(item, std::span(_weapons).first(std::min(_weapons.size(), size_t(slots))));
}

void EquipmentPopupView::Show() {
    equipment->Show();
    Popup::Show();
}

void RegisterEquipmentScreen() {
    RegisterItemCards();
    RegisterItemPopups();
    RegisterMergeScreen();
    Templates::Register<EquipmentSwapWeaponView>("EquipmentSwapWeaponView");
    Templates::Register<EquipmentView>("EquipmentView");
    Templates::Register<EquipmentPopupView>("EquipmentPopupView");
}
