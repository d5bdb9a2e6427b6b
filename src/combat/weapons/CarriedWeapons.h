#pragma once
#include "combat/weapons/Weapon.h"

class IEquipmentService;
class Item;
class ItemStatService;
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
