/*
 * Holds items and power modules by column: what they are, their stats, recipes and upgrade prices.
 * item_id links ItemBase to the properties, stats and results of recipes, while item_type leads to
 * the prices and item_family_id to the damage overrides.
 */
#pragma once
#include "app/sheets/Cells.h"

/* Keyed by family, so one row covers the items that share an item_family_id in ItemBase. */
struct ItemsConfig_AdvF_DmgMultiOverrides {
    std::vector<std::string> item_family_id;
    std::vector<double> damage_multiplier;
    SHEET(ItemsConfig_AdvF_DmgMultiOverrides, item_family_id, damage_multiplier)
};

struct ItemsConfig_EquipmentStats {
    std::vector<std::string> item_id;
    std::vector<int> level;
    std::vector<StringDoubleList> item_stats;
    /* Three parts to an entry, two strings and a number, where item_stats has a name and a number. */
    std::vector<StringStringDoubleList> item_perks;
    SHEET(ItemsConfig_EquipmentStats, item_id, level, item_stats, item_perks)
};

struct ItemsConfig_ItemBase {
    std::vector<std::string> item_id, rarity, item_group_id, item_type;
    std::vector<int> tier;
    std::vector<std::string> item_family_id;
    SHEET(ItemsConfig_ItemBase, item_id, rarity, item_group_id, item_type, tier, item_family_id)
};

struct ItemsConfig_ItemProperties {
    std::vector<std::string> item_id;
    std::vector<StringList> properties;
    SHEET(ItemsConfig_ItemProperties, item_id, properties)
};

struct ItemsConfig_ItemRecipes {
    std::vector<std::string> result_id, base_id;
    /* An entry is two strings with no number. The list keeps repeats, so the same requirement can
       stand in it twice. */
    std::vector<StringStringList> requirements;
    SHEET(ItemsConfig_ItemRecipes, result_id, base_id, requirements)
};

/* Prices go by item_type and level, not by item, so a changed row changes the price of the whole
   type. */
struct ItemsConfig_UpgradePrices {
    std::vector<std::string> item_type;
    std::vector<int> item_level;
    std::vector<StringDoubleList> item_upgrade_prices;
    SHEET(ItemsConfig_UpgradePrices, item_type, item_level, item_upgrade_prices)
};

/* Same columns as EquipmentStats but a type of its own, so a column added to one doesn't reach the
   other. */
struct ItemsConfig_WeaponStats {
    std::vector<std::string> item_id;
    std::vector<int> level;
    std::vector<StringDoubleList> item_stats;
    std::vector<StringStringDoubleList> item_perks;
    SHEET(ItemsConfig_WeaponStats, item_id, level, item_stats, item_perks)
};

struct PowerModulesConfig_ItemBase {
    std::vector<std::string> item_id, rarity, item_group_id, item_type;
    /* Stats stand in the base table itself and without a level, unlike those of items, which have
       tables by item and level. */
    std::vector<StringDoubleList> stats;
    SHEET(PowerModulesConfig_ItemBase, item_id, rarity, item_group_id, item_type, stats)
};

/* Same shape as ItemsConfig_ItemRecipes; the type name keeps the two sheets apart. */
struct PowerModulesConfig_ItemRecipes {
    std::vector<std::string> result_id, base_id;
    std::vector<StringStringList> requirements;
    SHEET(PowerModulesConfig_ItemRecipes, result_id, base_id, requirements)
};
