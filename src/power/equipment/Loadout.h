#pragma once
#include <deque>

#include "economy/rewards/Rarity.h"
#include "engine/core/OrderedMap.h"

// What the player fits to his ship: weapons, six kinds of gear, and power modules. An item has no level of its own; it
// counts at the level of the slot group that holds it.

ENUM(ItemType, Weapon, Attack1, Attack2, Defence1, Defence2, Health1, Health2, PowerModules)

/// An item's row of the catalogue.
struct ItemData {
    std::string Id, Type;  // the name of an ItemType
    int Tier = 0;          // 1: super tier; below 0: built into ships, nobody finds it
    ::Rarity Rarity = ::Rarity::Common;
    std::string ItemGroupId;  // the same gear at every rarity
    bool IsViewed = false;
    std::string ItemFamilyId;  // a slot group holds one of each family
};

/// One item that somebody owns. Several may have the same id: an item is this very object, not its id.
class Item : public ItemData {
public:
    explicit Item(const ItemData& data) : ItemData(data) {}
    bool IsEquipped = false;
    bool IsItem(::Rarity rarity, std::string_view type) const { return Rarity == rarity && Type == type; }
};
using ItemRef = std::shared_ptr<Item>;

struct Slot {
    int Index = 0;
    std::string Type;
    ItemRef Item;  // null: empty
    /// What sat there before is taken off.
    void Equip(ItemRef item);
    void Unequip() { Equip(nullptr); }
};

/// All slots of one kind, with one level for what they hold.
class SlotGroup {
public:
    std::string Type;
    int MaxLevel = 0, Level = 0;
    std::vector<Slot> Slots;  // Slots[i].Index is i
    int ActiveSlots = 0;      // so many of them does the ship have; the others are empty, as if there were none

    bool IsMaxLevel() const { return Level >= MaxLevel; }
    /// Power modules have no levels.
    bool CanLevel() const { return MaxLevel > 0; }
    /// Null for a slot that there is not.
    Slot* GetSlotByIndex(int index) { return HasSlot(index) ? &Slots[size_t(index)] : nullptr; }
    const Slot* GetSlotByIndex(int index) const { return HasSlot(index) ? &Slots[size_t(index)] : nullptr; }
    bool IsSlotFree(int index) const { return HasSlot(index) && !Slots[size_t(index)].Item; }
    /// Null when all are taken.
    const Slot* GetFreeSlot() const;
    /// By slot; empty ones are left out.
    OrderedMap<int, ItemRef> GetItemsInSlots() const;
    int GetSlotsWithItemsCount() const { return int(GetItemsInSlots().Size()); }
    /// The first slot that is empty or holds this item; 0 when others have them all.
    int FindIndexByItem(const ItemRef& item) const;
    std::optional<int> FindIndexByFamilyId(const ItemData& item) const;

private:
    bool HasSlot(int index) const { return index >= 0 && index < ActiveSlots; }
};

/// All slot groups, in the order of the tables. A group lives as long as the loadout.
class Loadout {
public:
    static constexpr const char *PowerModulesKey = "PowerModules", *WeaponKey = "Weapon";
    SlotGroup& AddGroup(std::string type, int maxLevel, int slots);

    /// Throws std::out_of_range for a kind that there is not.
    SlotGroup& GetSlotGroup(std::string_view type);
    const SlotGroup& GetSlotGroup(std::string_view type) const {
        return const_cast<Loadout*>(this)->GetSlotGroup(type);
    }
    /// Null for a kind that there is not.
    SlotGroup* FindSlotGroup(std::string_view type);
    /// All but these kinds.
    std::vector<const SlotGroup*> GetAllSlotGroups(std::span<const std::string_view> ignored = {}) const;
    /// Those that hold something.
    std::vector<const SlotGroup*> GetEquippedSlotGroups() const;
    /// Null when the slot is empty, or not there.
    ItemRef GetItemBySlotIndex(std::string_view type, int index) const;

    /// The item leaves the slot that it had, and whatever sits in the new one or is of its family leaves too. False,
    /// and nothing changes, when there is no such slot.
    bool Equip(const ItemRef& item, int slotIndex);
    /// False when no slot holds it.
    bool Unequip(const ItemRef& item);
    /// What sits beyond them is taken off, and nothing can be put there. Nothing is saved or announced.
    void SetActiveSlots(std::string_view type, int amount);

private:
    std::deque<SlotGroup> _groups;
};
