/*
 * Holds the rewards of passive income by column: fixed ones by planet and level, and extra ones by
 * chance.
 */
#pragma once
#include "app/sheets/Cells.h"

struct PassiveIncomeConfig_ExtraRewards {
    /* Pairs of strings with no amount; the chance applies to the row. */
    std::vector<StringStringList> reward;
    std::vector<double> chance_percentage;
    SHEET(PassiveIncomeConfig_ExtraRewards, reward, chance_percentage)
};

struct PassiveIncomeConfig_PlanetRewards {
    std::vector<int> planet_id, level;
    std::vector<StringDoubleList> rewards;
    SHEET(PassiveIncomeConfig_PlanetRewards, planet_id, level, rewards)
};
