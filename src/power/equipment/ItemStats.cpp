#include "power/equipment/ItemStats.h"

#include "app/sheets/ItemsConfig.h"
#include "power/stats/ProfileLevels.h"

namespace {
const ItemLevelData NoLevel;

void ReadStats(const StringDoubleList& cell, OrderedMap<StatType, double>& to) {
    for (const auto& [name, value] : cell)
        if (const auto type = Parse<StatType>(name))
            to[*type] = value;
        else
            Log::Error("Failed to parse StatType from string: " + name);
}
}  // namespace

const ItemLevelData& ItemStatsData::GetLevelStats(int level) const {
    return level >= 0 && size_t(level) < Levels.size() ? Levels[size_t(level)] : NoLevel;
}

/// A row names only what changes: all else stays as on the level before.
template <class Sheet>
void ItemStatService::ReadLevels() {
    const auto rows = LoadSheet<Sheet>();
    for (size_t i = 0; i < rows.item_id.size(); i++) {
        std::vector<ItemLevelData>& levels = _stats[rows.item_id[i]].Levels;
        ItemLevelData level = levels.empty() ? ItemLevelData() : levels.back();
        ReadStats(rows.item_stats[i], level.Stats);
        for (const auto& [perk, stat, value] : rows.item_perks[i])
            level.Perks[Named<PerkType>(perk, Sheet::SheetName)][Named<PerkStatType>(stat, Sheet::SheetName)] = value;
        levels.push_back(std::move(level));
    }
}

ItemStatService::ItemStatService() {
    ReadLevels<ItemsConfig_WeaponStats>();
    ReadLevels<ItemsConfig_EquipmentStats>();
    const auto tags = LoadSheet<ItemsConfig_ItemProperties>();
    for (size_t i = 0; i < tags.item_id.size(); i++) {
        const auto [item, isNew] = _tags.try_emplace(tags.item_id[i]);
        if (!isNew) continue;
        for (const std::string& tag : tags.properties[i])
            item->second.push_back(Named<PropertyTag>(tag, ItemsConfig_ItemProperties::SheetName));
    }
    const auto modules = LoadSheet<PowerModulesConfig_ItemBase>();
    for (size_t i = 0; i < modules.item_id.size(); i++)
        ReadStats(modules.stats[i], _stats[modules.item_id[i]].Levels.emplace_back().Stats);
}

const ItemStatsData* ItemStatService::GetItemStatsData(std::string_view itemId) const {
    const auto found = _stats.find(std::string(itemId));
    return found == _stats.end() ? nullptr : &found->second;
}
const ItemLevelData& ItemStatService::GetLevelStats(std::string_view itemId, int level) const {
    if (const ItemStatsData* item = GetItemStatsData(itemId)) return item->GetLevelStats(level);
    if (std::find(_missing.begin(), _missing.end(), itemId) == _missing.end()) {
        _missing.emplace_back(itemId);
        Log::Error(Format("[Equipment] {0} has no stats", {itemId}));
    }
    return NoLevel;
}
const ItemLevelData* ItemStatService::GetProfileStats(std::string_view itemId, double level) const {
    const ItemStatsData* item = GetItemStatsData(itemId);
    return item ? &item->GetLevelStats(LevelFromProfile(level, int(item->Levels.size()) - 1)) : nullptr;
}
std::vector<PropertyTag> ItemStatService::GetItemPropertiesData(std::string_view itemId) const {
    const auto found = _tags.find(std::string(itemId));
    return found == _tags.end() ? std::vector<PropertyTag>() : found->second;
}

std::vector<const ItemLevelData*> ItemStatService::RowsOf(std::span<const SlotGroup* const> groups) const {
    std::vector<const ItemLevelData*> rows;
    for (const SlotGroup* group : groups)
        for (const Slot& slot : group->Slots)
            if (slot.Item) rows.push_back(&GetLevelStats(slot.Item->Id, group->Level));
    return rows;
}
OrderedMap<StatType, double> ItemStatService::GetStatSum(std::span<const SlotGroup* const> groups) const {
    OrderedMap<StatType, double> sum;
    for (const ItemLevelData* row : RowsOf(groups))
        for (const auto& [type, value] : row->Stats) sum[type] += value;
    return sum;
}
ItemPerks ItemStatService::GetAllPerks(std::span<const SlotGroup* const> groups) const {
    return GetAllPerks(RowsOf(groups));
}
ItemPerks ItemStatService::GetAllPerks(std::span<const ItemLevelData* const> rows) {
    ItemPerks sum;
    for (const ItemLevelData* row : rows)
        for (const auto& [perk, stats] : row->Perks) {
            auto& to = sum[perk];
            for (const auto& [type, value] : stats) to[type] += value;
        }
    return sum;
}
