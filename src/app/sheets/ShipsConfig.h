#pragma once
#include "app/sheets/Cells.h"

struct ShipsConfig_ShipsData {
    std::vector<std::string> ship_id;
    std::vector<int> rarity;
    std::vector<StringDoubleList> passive_stats;
    std::vector<int> weapon_slot_count;
    std::vector<std::string> weapon_id, item_id, preffered_planet_type;
    SHEET(ShipsConfig_ShipsData, ship_id, rarity, passive_stats, weapon_slot_count, weapon_id, item_id,
          preffered_planet_type)
};

struct ShipsConfig_ShipsUpgrades {
    std::vector<std::string> ship_id;
    std::vector<int> level;
    std::vector<bool> milestone;
    std::vector<StringDoubleList> price, stats, ship_special_stats;
    std::vector<int> weapon_level;
    SHEET(ShipsConfig_ShipsUpgrades, ship_id, level, milestone, price, stats, ship_special_stats, weapon_level)
};
