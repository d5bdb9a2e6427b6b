/*
 * Holds the opponents and rewards of a pilot fight by column, both picked by level.
 */
#pragma once
#include "app/sheets/Cells.h"

struct PilotFightConfig_LevelEnemies {
    std::vector<int> level;
    /* The opponent is a ship, where GroupPveFightConfig has an enemy_type and an amount. */
    std::vector<std::string> ship_id;
    std::vector<double> max_health, total_damage, min_damage, total_defense, total_critical_rate,
        total_critical_multiplier, total_health_siphon;
    /* One cell lists the weapons as names with numbers, so their count can differ between levels. */
    std::vector<StringDoubleList> equipped_weapons;
    SHEET(PilotFightConfig_LevelEnemies, level, ship_id, max_health, total_damage, min_damage, total_defense,
          total_critical_rate, total_critical_multiplier, total_health_siphon, equipped_weapons)
};

struct PilotFightConfig_LevelRewards {
    std::vector<int> level;
    std::vector<StringStringDoubleList> rewards;
    SHEET(PilotFightConfig_LevelRewards, level, rewards)
};
