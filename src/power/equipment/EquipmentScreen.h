#pragma once
#include "engine/ui/Scroll.h"
#include "power/equipment/ItemCards.h"
#include "ui/popups/Popup.h"

class BuiltInWeaponSlot;
class IShipStatEvents;
class ShipStarsView;
class ShipStatService;
struct ShipViewConfig;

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

class EquipmentPopupView : public Popup {
public:
    EquipmentView* equipment = nullptr;
    FIELDS(equipment)
    PopupName GetPopupName() const override { return PopupName::Equipment; }
    bool IsPage() const override { return true; }
    void Show() override;
    EquipmentView* GetEquipmentView() const { return equipment; }
};
void RegisterEquipmentScreen();
