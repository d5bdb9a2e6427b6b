#pragma once
#include "power/equipment/Loadout.h"

/// A power module has no levels: its row tells all of it.
struct ModuleRow {
    std::string item_id;
    ::Rarity rarity{};
    std::string item_group_id, item_type;
    OrderedMap<std::string, double> stats;
    FIELDS(item_id, rarity, item_group_id, item_type, stats)
    static constexpr const char* Table = "PowerModulesConfig_ItemBase";
};

/// All items that there are.
class ItemCatalogue {
public:
    ItemCatalogue();
    /// Gear first, then modules, in the order of the tables.
    const std::vector<ItemData>& GetAllItems() const { return _items; }
    /// An empty record for an unknown id.
    const ItemData& GetItemData(std::string_view id) const;

private:
    std::vector<ItemData> _items;
    std::unordered_map<std::string_view, const ItemData*> _byId;
};

/// What the levels of the slot groups cost. Each kind has a price for every level from 1 to its highest.
class SlotConfigurationAsset {
public:
    SlotConfigurationAsset();
    using Prices = OrderedMap<std::string, double>;
    /// Null for a kind or level that there is not.
    const Prices* GetSlotUpgradePrice(std::string_view slotGroup, int level) const;
    OrderedMap<std::string, int> GetMaxLevelPerSlot() const;

private:
    OrderedMap<std::string, std::vector<Prices>> _prices;  // of level i + 1
};
