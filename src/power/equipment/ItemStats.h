#pragma once
#include "power/equipment/Loadout.h"
#include "power/PerkTypes.h"

enum class StatType : int;

/// Perks with their values.
using ItemPerks = OrderedMap<PerkType, OrderedMap<PerkStatType, double>>;

/// One level of one item.
class ItemLevelData {
public:
    OrderedMap<StatType, double> Stats;
    ItemPerks Perks;
    double GetStat(StatType type) const { return Stats.Get(type); }
    /// As players read it: the damage of a weapon in points, on a ship that deals so much itself.
    double GetShownStat(StatType type, double shipDamage) const;
};
/// All levels of one item, from 0.
class ItemStatsData {
public:
    std::vector<ItemLevelData> Levels;
    /// An empty row beyond the last.
    const ItemLevelData& GetLevelStats(int level) const;
};

/// What the ship's totals ask of the items' numbers.
class IItemStats {
public:
    virtual ~IItemStats() = default;
    /// An empty row beyond the last level; also, with one line in the log, for an item without a table.
    virtual const ItemLevelData& GetLevelStats(std::string_view itemId, int level) const = 0;
    /// Over all equipped items of these groups, each at its group's level.
    virtual OrderedMap<StatType, double> GetStatSum(std::span<const SlotGroup* const> groups) const = 0;
};

/// The numbers of all items, from the tables.
class ItemStatService : public IItemStats {
public:
    ItemStatService();
    const ItemLevelData& GetLevelStats(std::string_view itemId, int level) const override;
    OrderedMap<StatType, double> GetStatSum(std::span<const SlotGroup* const> groups) const override;
    /// Null for an item without a table.
    const ItemStatsData* GetItemStatsData(std::string_view itemId) const;
    /// None for an item without tags.
    std::vector<PropertyTag> GetItemPropertiesData(std::string_view itemId) const;
    /// What the equipped items of these groups bring into a fight.
    ItemPerks GetAllPerks(std::span<const SlotGroup* const> groups) const;
    static ItemPerks GetAllPerks(std::span<const ItemLevelData* const> rows);
    /// Another player's item, as his profile tells it: a level that cannot be counts as the nearest that can. Null for
    /// an item that there is not: the slot is empty.
    const ItemLevelData* GetProfileStats(std::string_view itemId, double level) const;

private:
    std::vector<const ItemLevelData*> RowsOf(std::span<const SlotGroup* const> groups) const;
    void ReadLevels(std::string_view table);
    std::unordered_map<std::string, ItemStatsData> _stats;
    std::unordered_map<std::string, std::vector<PropertyTag>> _tags;
    mutable std::vector<std::string> _missing;  // named in the log already
};
