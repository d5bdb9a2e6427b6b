#pragma once
#include "app/sheets/Cells.h"

struct AlienFightConfig_LevelEnemies {
    std::vector<int> level;
    std::vector<std::string> enemy_type, equipped_weapon;
    std::vector<int> enemies_amount;
    std::vector<double> max_health, total_defense, total_damage, min_damage, total_critical_rate,
        total_critical_multiplier, total_health_siphon;
    SHEET(AlienFightConfig_LevelEnemies, level, enemy_type, equipped_weapon, enemies_amount, max_health, total_defense,
          total_damage, min_damage, total_critical_rate, total_critical_multiplier, total_health_siphon)
};

struct AlienFightConfig_LevelRewards {
    std::vector<int> level;
    std::vector<StringStringDoubleList> rewards;
    SHEET(AlienFightConfig_LevelRewards, level, rewards)
};
