/*
 * Pairs lists of rewards with their weights, row by row.
 */
#pragma once
#include "app/sheets/Cells.h"

struct DailyGiftAdConfig_Content {
    std::vector<StringStringDoubleList> reward;
    std::vector<double> weight;
    SHEET(DailyGiftAdConfig_Content, reward, weight)
};
