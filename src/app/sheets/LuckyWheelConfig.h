/*
 * Holds the slots, spin prices, guaranteed rewards and replacements of a wheel by column. Apart
 * from ReplacementRewards, the tables carry rotation_id, so a wheel is put together from the rows
 * of one rotation.
 */
#pragma once
#include "app/sheets/Cells.h"

struct LuckyWheelConfig_Content {
    std::vector<int> rotation_id, slot_id, rarity;
    /* Kind, id and amount in one cell, so there is no reward_type column as in
       LuckyDrawConfig_Content. */
    std::vector<StringStringDoubleList> reward;
    std::vector<double> weight;
    std::vector<bool> is_ultimate;
    SHEET(LuckyWheelConfig_Content, rotation_id, slot_id, rarity, reward, weight, is_ultimate)
};

struct LuckyWheelConfig_Costs {
    /* Ten spins have their own price, which need not be ten times the single one. */
    std::vector<int> rotation_id, spin_gems_price, x10_spin_gems_price;
    SHEET(LuckyWheelConfig_Costs, rotation_id, spin_gems_price, x10_spin_gems_price)
};

struct LuckyWheelConfig_GuaranteedRewards {
    /* draw_count lets a rotation have several rows, one for a count. */
    std::vector<int> rotation_id, draw_count;
    std::vector<StringStringDoubleList> reward;
    SHEET(LuckyWheelConfig_GuaranteedRewards, rotation_id, draw_count, reward)
};

struct LuckyWheelConfig_ReplacementRewards {
    std::vector<StringStringDoubleList> claimed_reward, replacement_reward;
    SHEET(LuckyWheelConfig_ReplacementRewards, claimed_reward, replacement_reward)
};

struct LuckyWheelConfig_UltimateRewards {
    std::vector<int> rotation_id, guaranteed_spins_to_claim;
    SHEET(LuckyWheelConfig_UltimateRewards, rotation_id, guaranteed_spins_to_claim)
};
