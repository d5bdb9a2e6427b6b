/*
 * Holds a pass's lasting bonuses and its rewards on purchase and by day, by column.
 */
#pragma once
#include "app/sheets/Cells.h"

struct MonthlyPassConfig_Content {
    std::vector<std::string> monthly_pass_id;
    std::vector<StringDoubleList> bonuses;
    std::vector<StringStringDoubleList> purchase_reward, daily_reward;
    SHEET(MonthlyPassConfig_Content, monthly_pass_id, bonuses, purchase_reward, daily_reward)
};
