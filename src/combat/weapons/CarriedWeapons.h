#pragma once
#include "combat/weapons/Weapon.h"

class IEquipmentService;
class Item;
class ItemStatService;
class Ship;
class ShipData;

/// A weapon with which the player flies.
struct CarriedWeapon {
    std::string id, groupId;
    int level = 0, slotIndex = 0;
    const Item* item = nullptr;  // null: built into the ship, in a slot after all others
};
/// Those in the slots that his ship has, then the ship's own.
std::vector<CarriedWeapon> GetCarriedWeapons(IEquipmentService& equipment, const ShipData& ship);

/// An item's row of the tables as a weapon in a fight. What the mode adds is left open.
WeaponValues GetWeaponValues(const ItemStatService& items, const std::string& id, int level);

/// What a ship lends to one of its weapons: its damage, whatever that becomes, and how fast it charges and fires.
class ShipBonuses {
public:
    void LendTo(Weapon& weapon, const Ship& ship);

private:
    std::vector<std::unique_ptr<Stat<double>>> _stats;
    Subscription _damage;
};
