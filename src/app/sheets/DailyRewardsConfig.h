/*
 * Holds rewards by day, and what replaces a reward, by column.
 */
#pragma once
#include "app/sheets/Cells.h"

struct DailyRewardsConfig_DailyRewards {
    std::vector<int> day_id;
    std::vector<std::string> reward_type;
    /* The cell has names and amounts but no kind; reward_type gives one type for the whole row. */
    std::vector<StringDoubleList> reward;
    SHEET(DailyRewardsConfig_DailyRewards, day_id, reward_type, reward)
};

/* There is no day_id: the first two columns describe a reward, the last two its replacement. */
struct DailyRewardsConfig_ReplacementRewards {
    std::vector<std::string> first_reward_type;
    std::vector<StringDoubleList> first_time_reward;
    std::vector<std::string> replacement_reward_type;
    std::vector<StringDoubleList> replacement_reward;
    SHEET(DailyRewardsConfig_ReplacementRewards, first_reward_type, first_time_reward, replacement_reward_type,
          replacement_reward)
};
