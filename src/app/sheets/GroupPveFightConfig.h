/*
 * Holds the enemies and rewards of a group fight by column, both picked by level.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GroupPveFightConfig_LevelEnemies {
    std::vector<int> level;
    /* The type stands beside the level, so a level can have several rows, one for a type, with
       their own amount and strength. */
    std::vector<std::string> enemy_type;
    /* Weapons share one cell as names with numbers. */
    std::vector<StringDoubleList> equipped_weapons;
    std::vector<int> enemies_amount;
    std::vector<double> max_health, total_defense, total_damage, min_damage, total_critical_rate,
        total_critical_multiplier, total_health_siphon;
    std::vector<int> opponent_ship_level;
    SHEET(GroupPveFightConfig_LevelEnemies, level, enemy_type, equipped_weapons, enemies_amount, max_health,
          total_defense, total_damage, min_damage, total_critical_rate, total_critical_multiplier, total_health_siphon,
          opponent_ship_level)
};

struct GroupPveFightConfig_LevelRewards {
    std::vector<int> level;
    std::vector<StringStringDoubleList> rewards;
    SHEET(GroupPveFightConfig_LevelRewards, level, rewards)
};
