#include "engine/ui/Scroll.h"
#include "power/equipment/ItemCards.h"
#include "power/equipment/ItemPopups.h"
#include "power/equipment/MergeScreen.h"
#include "power/ships/ShipStatService.h"
#include "power/ships/ShipViews.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/Popup.h"
#include "ui/texts/Localization.h"
#include "ui/widgets/Widgets.h"

namespace {
// ---- which weapon to replace

/// All weapon slots are full: the player chooses which weapon a new one replaces.
class EquipmentSwapWeaponView : public Component {
public:
    EquipmentCardView* newWeapon = nullptr;
    Button* keepAll = nullptr;
    FIELDS(newWeapon, keepAll)
    NEEDS(_equipment)
    void Show(const ItemRef& item, std::span<SlotView* const> slots);
    void Hide();
    /// Also when nothing was swapped.
    Subject<> OnComplete;

private:
    EquipmentService* _equipment = nullptr;
    Subscriptions _taps;
};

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

/// The ship with all that it carries, and below it what lies in storage.
class EquipmentView : public Component {
public:
    Label *shipName = nullptr, *count = nullptr;
    Image* ship = nullptr;
    ShipStarsView* shipStars = nullptr;
    BuiltInWeaponSlot* builtIn = nullptr;
    Element *storage = nullptr, *nothing = nullptr;
    CardList* list = nullptr;
    EquipmentFilterButtonView* sort = nullptr;
    EquipmentSwapWeaponView* swap = nullptr;
    Button* openMerge = nullptr;
    FIELDS(shipName, count, ship, shipStars, builtIn, storage, nothing, list, sort, swap, openMerge)
    NEEDS(_popups, _ships, _shipEvents, _equipment, _events, _shipViews)
    void OnCreated() override;
    void Show();
    /// The card that comes first in storage; null when there is none.
    Element* GetFirstSlot() const;

private:
    void ResetAll();
    void RedrawStorage();
    void RedrawLoadout();
    void TryEquip(const ItemRef& item);
    LoadoutComparison IsBetterThanEquipped(const Item& item) const;
    int WeaponSlots() const;
    PopupService* _popups = nullptr;
    ShipStatService* _ships = nullptr;
    IShipStatEvents* _shipEvents = nullptr;
    EquipmentService* _equipment = nullptr;
    IEquipmentEvents* _events = nullptr;
    ConfigReference<ShipViewConfig>* _shipViews = nullptr;
    std::vector<SlotView*> _weapons, _gear;
    std::vector<ItemRef> _stored;
    EquipWish _equipWish = std::make_shared<Subject<ItemRef>>();
    Subscriptions _subscriptions;
};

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

class EquipmentPopupView : public Popup {
public:
    EquipmentView* equipment = nullptr;
    FIELDS(equipment)
    PopupName GetPopupName() const override { return PopupName::Equipment; }
    bool IsPage() const override { return true; }
    void Show() override;
    EquipmentView* GetEquipmentView() const { return equipment; }
};

void EquipmentPopupView::Show() {
    equipment->Show();
    Popup::Show();
}
}  // namespace

void RegisterEquipmentScreen() {
    RegisterItemCards();
    RegisterItemPopups();
    RegisterMergeScreen();
    Templates::Register<EquipmentSwapWeaponView>("EquipmentSwapWeaponView");
    Templates::Register<EquipmentView>("EquipmentView");
    Templates::Register<EquipmentPopupView>("EquipmentPopupView");
}
