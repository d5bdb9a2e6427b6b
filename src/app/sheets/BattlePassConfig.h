/*
 * Holds the steps, discounts and repeatable reward of a pass by column. The three tables carry
 * rotation_id, so a rotation's rows are picked by it in each.
 */
#pragma once
#include "app/sheets/Cells.h"

struct BattlePassConfig_Content {
    std::vector<int> rotation_id;
    std::vector<double> cost;
    /* Three parallel lanes: one index gives what the same cost brings in each. SHEET names
       premium_plusl_reward with this spelling, so a rename has to change both. */
    std::vector<StringStringDoubleList> normal_reward, premium_reward, premium_plusl_reward;
    SHEET(BattlePassConfig_Content, rotation_id, cost, normal_reward, premium_reward, premium_plusl_reward)
};

struct BattlePassConfig_Discount {
    std::vector<int> rotation_id, premium_value_percent, premium_plus_value_percent;
    SHEET(BattlePassConfig_Discount, rotation_id, premium_value_percent, premium_plus_value_percent)
};

struct BattlePassConfig_RepeatReward {
    std::vector<int> rotation_id;
    std::vector<double> repeat_cost;
    std::vector<StringStringDoubleList> repeat_reward;
    SHEET(BattlePassConfig_RepeatReward, rotation_id, repeat_cost, repeat_reward)
};
