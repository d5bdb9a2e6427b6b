#pragma once
#include "economy/rewards/Rarity.h"
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "power/equipment/Loadout.h"
#include "power/stats/StatType.h"

// How items and their numbers are shown. What is asked for must be there: else std::out_of_range.

/// What the items of one group are called and look like.
struct EquipmentGroupViewData {
    std::string EquipmentName, EquipmentDescription;  // text keys
    std::string EquipmentSprite;
    OrderedMap<Rarity, std::string> EquipmentRarityBonusDescription;  // text keys
    std::string GetEquipmentName() const;
    std::string GetEquipmentDescription() const;
    /// Empty for a rarity that brings nothing of its own.
    std::string GetEquipmentRarityBonusDescription(Rarity rarity) const;
    FIELDS(EquipmentName, EquipmentDescription, EquipmentSprite, EquipmentRarityBonusDescription)
};
/// assets/config/EquipmentViewConfig.json.
struct EquipmentViewConfig {
    OrderedMap<std::string, EquipmentGroupViewData> Items;
    FIELDS(Items)
    const EquipmentGroupViewData& GetDataByGroupId(std::string_view groupId) const;
    /// "Missile1_r3.2" is of the group "Missile1"; what is built into ships has no such ending.
    const EquipmentGroupViewData& GetDataByItemId(std::string_view itemId) const;
};

namespace StatsFormatter {
/// The number as players read it, without sign or unit: "12", "1.5K"; chances and rates as "0.33".
std::string GetFormatedStatValue(StatType type, double value);
}  // namespace StatsFormatter

struct ItemStatData {
    std::string StatName, StatIcon;  // a text key and a picture
    bool IsPercentageStat = false;
    std::string GetName() const { return StatName; }
    std::string GetIcon() const { return StatIcon; }
    FIELDS(StatName, StatIcon, IsPercentageStat)
};
/// Which stats an item of each type shows, in order: assets/config/ItemStatDisplayConfig.json.
struct ItemStatDisplayConfig {
    OrderedMap<ItemType, std::vector<StatType>> ItemStats;
    OrderedMap<StatType, ItemStatData> StatNames;
    FIELDS(ItemStats, StatNames)
    const std::vector<StatType>& GetStats(ItemType itemType) const;
    const std::vector<StatType>& GetStats(std::string_view itemType) const;
    const ItemStatData& GetItemStatData(StatType stat) const;
};
/// assets/config/ItemsTypeViewConfig.json.
struct ItemsTypeViewConfig {
    OrderedMap<ItemType, std::string> TypeIcons;
    FIELDS(TypeIcons)
    const std::string& GetIconByType(std::string_view itemType) const;
};

/// White where nothing else is said.
struct ItemRarityColorData {
    ::Rarity Rarity = ::Rarity::Common;
    Colour BaseColor, GlowColor, ShadowColor;
    FIELDS(Rarity, BaseColor, GlowColor, ShadowColor)
};
/// assets/config/ItemsRarityColorConfig.json.
struct ItemsRarityColorConfig {
    std::vector<ItemRarityColorData> Rarities;
    FIELDS(Rarities)
    ItemRarityColorData GetItemRarityColor(Rarity rarity) const;
};
void InstallItemViews(Container& container);
