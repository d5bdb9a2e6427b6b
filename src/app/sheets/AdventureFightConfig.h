#pragma once
#include "app/sheets/Cells.h"

struct AdventureFightConfig_EnemyWeapons {
    std::vector<std::string> enemy_weapon;
    std::vector<StringDoubleList> enemy_weapon_stats;
    SHEET(AdventureFightConfig_EnemyWeapons, enemy_weapon, enemy_weapon_stats)
};
