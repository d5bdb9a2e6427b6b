/*
 * Holds expeditions, the prices of refreshing and rolling them, and a statue's levels and bonuses
 * by column. A level row of the statue sets slots, limits and weights together, so one lookup by
 * statue_level gives them.
 */
#pragma once
#include "app/sheets/Cells.h"

struct ExpeditionConfig_Expeditions {
    std::vector<int> id;
    std::vector<std::string> rarity;
    std::vector<StringStringDoubleList> reward;
    /* 64 bits wide, like duration_time in the offers; storing it in an int could cut it off. */
    std::vector<int64_t> duration;
    std::vector<StringList> requirement_ships;
    std::vector<int> requirement_stars;
    SHEET(ExpeditionConfig_Expeditions, id, rarity, reward, duration, requirement_ships, requirement_stars)
};

/* Find the price by refresh_count, not by index: if the first row has count 1, index 0 holds the
   price of count 1. */
struct ExpeditionConfig_RefreshPrices {
    std::vector<int> refresh_count;
    std::vector<double> refresh_price;
    SHEET(ExpeditionConfig_RefreshPrices, refresh_count, refresh_price)
};

/* The price depends on how many slots are frozen, so look it up by that count. */
struct ExpeditionConfig_RollPrices {
    std::vector<int> frozen_slots_count;
    std::vector<double> roll_price;
    SHEET(ExpeditionConfig_RollPrices, frozen_slots_count, roll_price)
};

struct ExpeditionConfig_StatueBonuses {
    std::vector<std::string> bonus_id, rarity;
    std::vector<StringDoubleList> bonus_stats;
    SHEET(ExpeditionConfig_StatueBonuses, bonus_id, rarity, bonus_stats)
};

struct ExpeditionConfig_StatueLevels {
    std::vector<int> statue_level;
    std::vector<double> level_up_cost;
    std::vector<int> available_slots_count;
    /* One cell holds a whole set of weights by name. ValuesByName can turn such a cell into a map
       and throws a DataError on an unknown or repeated name. */
    std::vector<StringDoubleList> drop_weights;
    std::vector<int> max_expeditions_count;
    std::vector<StringDoubleList> expeditions_weights;
    SHEET(ExpeditionConfig_StatueLevels, statue_level, level_up_cost, available_slots_count, drop_weights,
          max_expeditions_count, expeditions_weights)
};
