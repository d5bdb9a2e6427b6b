#pragma once
#include "app/sheets/Columns.h"

struct VoidBreaker_DateConfig_BonusOffers {
    std::vector<int> rotation_id;
    std::vector<StringDoubleList> offerbonuses;
    SHEET(VoidBreaker_DateConfig_BonusOffers, rotation_id, offerbonuses)
};

struct VoidBreaker_DateConfig_Dates {
    std::vector<int> event_id, rotation_id;
    std::vector<int64_t> start_date, end_date;
    SHEET(VoidBreaker_DateConfig_Dates, event_id, rotation_id, start_date, end_date)
};

struct VoidBreaker_DateConfig_DatesDev {
    std::vector<int> event_id, rotation_id;
    std::vector<int64_t> start_date, end_date;
    SHEET(VoidBreaker_DateConfig_DatesDev, event_id, rotation_id, start_date, end_date)
};

struct VoidBreaker_DateConfig_Discount {
    std::vector<int> rotation_id, premium_value_percent, premium_plus_value_percent;
    SHEET(VoidBreaker_DateConfig_Discount, rotation_id, premium_value_percent, premium_plus_value_percent)
};

struct VoidBreaker_DateConfig_PreviewRewards {
    std::vector<int> rotation_id;
    std::vector<StringStringDoubleList> preview_reward;
    SHEET(VoidBreaker_DateConfig_PreviewRewards, rotation_id, preview_reward)
};

SHEET_OF(RewardLaneColumns, VoidBreaker_DateConfig_RewardLanesContent)

struct VoidBreaker_PlanetsConfig_CoreGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<double> core_health, core_defense;
    std::vector<int> core_size, core_blueprint_percentage, core_blueprint_max_amount;
    SHEET(VoidBreaker_PlanetsConfig_CoreGeneration, planet_id, level_id, core_health, core_defense, core_size,
          core_blueprint_percentage, core_blueprint_max_amount)
};

SHEET_OF(PlanetEnemyColumns, VoidBreaker_PlanetsConfig_EnemyGeneration)
SHEET_OF(PlanetRingColumns, VoidBreaker_PlanetsConfig_PlanetGeneration)
SHEET_OF(StoneColumns, VoidBreaker_PlanetsConfig_PlanetLevelHealth)
SHEET_OF(UpgradeCurrencyColumns, VoidBreaker_UpgradesConfig_CurrencyIds)
SHEET_OF(EventUpgradeUnlockColumns, VoidBreaker_UpgradesConfig_UnlockData)
SHEET_OF(UpgradeThresholdColumns, VoidBreaker_UpgradesConfig_UpgradeThresholds)
SHEET_OF(UpgradeColumns, VoidBreaker_UpgradesConfig_Upgrades)
