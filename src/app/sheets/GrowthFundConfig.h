/*
 * Holds the reward steps and the purchase data of a fund by column. Both tables carry id and
 * stage_id, which link a step to its costs.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GrowthFundConfig_Content {
    std::vector<std::string> id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> normal_reward, premium_reward, premium_plusl_reward;
    std::vector<int> stage_id;
    SHEET(GrowthFundConfig_Content, id, cost, normal_reward, premium_reward, premium_plusl_reward, stage_id)
};

struct GrowthFundConfig_Costs {
    /* The two paid tiers have separate purchase ids, matching the premium lanes in Content. */
    std::vector<std::string> id, cost_type, premium_iap_id, premium_plus_iap_id;
    std::vector<int> premium_value_percent, premium_plus_value_percent, stage_id;
    SHEET(GrowthFundConfig_Costs, id, cost_type, premium_iap_id, premium_plus_iap_id, premium_value_percent,
          premium_plus_value_percent, stage_id)
};
