/*
 * Holds the slots, spin prices and replacements of a draw by column. Content and Costs are picked
 * by rotation_id, and MiniLuckyDrawIds lists rotations without further data.
 */
#pragma once
#include "app/sheets/Cells.h"

struct LuckyDrawConfig_Content {
    std::vector<int> rotation_id, slot_id, rarity;
    std::vector<std::string> reward_type;
    /* Names and amounts only; the type comes from reward_type, so take both from the same index. */
    std::vector<StringDoubleList> reward;
    std::vector<double> weight;
    SHEET(LuckyDrawConfig_Content, rotation_id, slot_id, rarity, reward_type, reward, weight)
};

struct LuckyDrawConfig_Costs {
    /* The price goes by spin_number, so later spins can cost more than the first. */
    std::vector<int> rotation_id, spin_number, spin_gems_price;
    SHEET(LuckyDrawConfig_Costs, rotation_id, spin_number, spin_gems_price)
};

struct LuckyDrawConfig_MiniLuckyDrawIds {
    std::vector<int> rotation_id;
    SHEET(LuckyDrawConfig_MiniLuckyDrawIds, rotation_id)
};

struct LuckyDrawConfig_ReplacementRewards {
    std::vector<StringStringDoubleList> claimed_reward, replacement_reward;
    SHEET(LuckyDrawConfig_ReplacementRewards, claimed_reward, replacement_reward)
};
