/*
 * Holds boss strength and level rewards by column. A level leads through LevelBoss to a boss_id,
 * whose attack and defense stand in BossStats, and the same level finds its rewards in
 * LevelRewards.
 */
#pragma once
#include "app/sheets/Cells.h"

struct BossFightConfig_BossStats {
    std::vector<std::string> boss_id;
    std::vector<double> attack, defense;
    SHEET(BossFightConfig_BossStats, boss_id, attack, defense)
};

struct BossFightConfig_LevelBoss {
    std::vector<int> level;
    std::vector<std::string> boss_id;
    std::vector<double> max_health, min_damage, parts_max_health;
    SHEET(BossFightConfig_LevelBoss, level, boss_id, max_health, min_damage, parts_max_health)
};

struct BossFightConfig_LevelRewards {
    std::vector<int> level;
    /* The milestone number is part of the column name, so a fifth milestone needs a new vector and
       a new name in SHEET. */
    std::vector<StringStringDoubleList> milestone_rewards_1, milestone_rewards_2, milestone_rewards_3,
        milestone_rewards_4;
    SHEET(BossFightConfig_LevelRewards, level, milestone_rewards_1, milestone_rewards_2, milestone_rewards_3,
          milestone_rewards_4)
};
