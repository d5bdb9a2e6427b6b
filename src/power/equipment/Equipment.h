#pragma once
#include "app/kernel/Kernel.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"

// What the player fits to his ship: weapons, six kinds of gear, and power modules. An item has no level of its own; it
// counts at the level of the slot group that holds it.

ENUM(ItemType, Weapon, Attack1, Attack2, Defence1, Defence2, Health1, Health2, PowerModules)

/// An item's row of the catalogue.
struct ItemData {
    std::string Id, Type;  // the name of an ItemType
    int Tier = 0;          // 1: super tier
    ::Rarity Rarity = ::Rarity::Common;
    std::string ItemGroupId;  // the same gear at every rarity
    bool IsViewed = false;
    std::string ItemFamilyId;  // a slot group holds one of each family
};

/// One item that somebody owns. Several may have the same id: an item is this very object, not its id.
class Item : public ItemData {
public:
    explicit Item(const ItemData& data) : ItemData(data) {}
    bool IsEquipped = false, IsActive = false;
    bool IsSuperTier() const { return Tier == 1; }
};
using ItemRef = std::shared_ptr<Item>;

struct Slot {
    int Index = 0;
    std::string Type;
    ItemRef Item;  // null: empty
};

/// All slots of one kind, with one level for what they hold.
class SlotGroup {
public:
    std::string Type;
    int MaxLevel = 0, Level = 0;
    std::vector<Slot> Slots;
};

class Loadout {
public:
    static constexpr const char *PowerModulesKey = "PowerModules", *WeaponKey = "Weapon";
    virtual ~Loadout() = default;
    /// Throws std::out_of_range for a kind that there is not. The group lives as long as the loadout.
    virtual const SlotGroup& GetSlotGroup(std::string_view type) const = 0;
    /// All but these kinds, in the order of the tables.
    virtual std::vector<const SlotGroup*> GetAllSlotGroups(std::span<const std::string_view> ignored = {}) const = 0;
    /// Items in slots from this one on are taken off. Nothing is saved or announced.
    virtual void SetActiveSlots(std::string_view type, int amount) = 0;
};

struct EquipmentChangedEvent {
    ItemRef Item;
};
class IEquipmentEvents {
public:
    Subject<EquipmentChangedEvent> OnItemEquipped, OnItemUnequipped;
    /// Items came, or were merged.
    Subject<> OnEquipmentChanged;
    Subject<const SlotGroup*> OnSlotGroupUpgraded;
    Subject<> OnItemsMarkedAsViewed;
};
using EquipmentEvents = IEquipmentEvents;

class IEquipmentService {
public:
    virtual ~IEquipmentService() = default;
    virtual ::Loadout& Loadout() = 0;
    /// An empty record for an id that the catalogue lacks.
    virtual const ItemData& GetItemData(std::string_view id) const = 0;
    virtual void AddItem(ItemRef item) = 0;
};

/// One level of one item.
class ItemLevelData {
public:
    OrderedMap<StatType, double> Stats;
    double GetStat(StatType type) const { return Stats.Get(type); }
};

/// The numbers of all items, from the tables.
class IItemStats {
public:
    virtual ~IItemStats() = default;
    /// An empty row beyond the last level; also, with one line in the log, for an item without a table.
    virtual const ItemLevelData& GetLevelStats(std::string_view itemId, int level) const = 0;
    /// Over all equipped items of these groups, each at its group's level.
    virtual OrderedMap<StatType, double> GetStatSum(std::span<const SlotGroup* const> groups) const = 0;
};
