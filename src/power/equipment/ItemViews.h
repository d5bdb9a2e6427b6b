#pragma once
#include "app/kernel/Kernel.h"
#include "engine/core/Fields.h"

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
/// assets/config/EquipmentViewConfig.json. An unknown id throws std::out_of_range.
struct EquipmentViewConfig {
    OrderedMap<std::string, EquipmentGroupViewData> Items;
    FIELDS(Items)
    const EquipmentGroupViewData& GetDataByGroupId(std::string_view groupId) const;
    /// "Missile1_r3.2" is of the group "Missile1"; what is built into ships has no such ending.
    const EquipmentGroupViewData& GetDataByItemId(std::string_view itemId) const;
};
