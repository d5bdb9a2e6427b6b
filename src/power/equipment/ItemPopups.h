#pragma once
#include "power/equipment/ItemCards.h"

class ShipStatService;

// ---- what is built into a ship

/// Opens the window of the weapon that belongs to a ship.
struct BuiltInWeaponPopupParameters : PopupParameters {
    BuiltInWeaponPopupParameters(std::string id, ItemType type, int level)
        : Id(std::move(id)), Type(type), Level(level) {}
    std::string Id;
    ItemType Type;
    int Level;
};
/// Opens that of the item that belongs to a ship, with what it adds.
struct BuiltInItemPopupParameters : PopupParameters {
    BuiltInItemPopupParameters(std::string id, OrderedMap<StatType, double> stats)
        : Id(std::move(id)), Stats(std::move(stats)) {}
    std::string Id;
    OrderedMap<StatType, double> Stats;
};
/// The place of the ship's own weapon on the equipment screen.
class BuiltInWeaponSlot : public Component {
public:
    ItemCard* weapon = nullptr;
    Button* noWeapon = nullptr;
    FIELDS(weapon, noWeapon)
    NEEDS(_ships, _popups, _views)
    void OnCreated() override;
    void SetWeapon(const std::string& weaponId);
    void SetLocked();

private:
    ShipStatService* _ships = nullptr;
    PopupService* _popups = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    std::string _weaponId;
    Subscriptions _taps;
};

// ---- taking apart

/// Asks whether this item shall be taken apart.
struct LevelDownEquipmentPopupParameters : PopupParameters {
    explicit LevelDownEquipmentPopupParameters(ItemRef item) : Item(std::move(item)) {}
    ItemRef Item;
};

void RegisterBuiltInItems();
void RegisterTakeApart();
void RegisterItemPopups();
