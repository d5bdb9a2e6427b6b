/*
 * Holds a guild boss's identity, its strength by level and personal rewards by column.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GuildsBossFightConfig_BossIds {
    /* An int key that leads to the boss's string id; LevelBoss has no boss_id, so its strength
       depends on level alone. */
    std::vector<int> boss_mod_id;
    std::vector<std::string> boss_id;
    SHEET(GuildsBossFightConfig_BossIds, boss_mod_id, boss_id)
};

struct GuildsBossFightConfig_LevelBoss {
    std::vector<int> level;
    std::vector<double> max_health, base_atk, base_def, min_damage;
    SHEET(GuildsBossFightConfig_LevelBoss, level, max_health, base_atk, base_def, min_damage)
};

struct GuildsBossFightConfig_PersonalRewards {
    std::vector<int> milestone_level;
    std::vector<StringStringDoubleList> milestone_rewards;
    /* The damage stands beside the rewards it earns, row by row. */
    std::vector<double> target_dmg;
    SHEET(GuildsBossFightConfig_PersonalRewards, milestone_level, milestone_rewards, target_dmg)
};
