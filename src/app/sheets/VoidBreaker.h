#pragma once
#include "app/sheets/Cells.h"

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

struct VoidBreaker_DateConfig_RewardLanesContent {
    std::vector<std::string> id;
    std::vector<int> rotation_id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> normal_reward, premium_reward, premium_plusl_reward;
    SHEET(VoidBreaker_DateConfig_RewardLanesContent, id, rotation_id, cost, normal_reward, premium_reward,
          premium_plusl_reward)
};

struct VoidBreaker_PlanetsConfig_CoreGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<double> core_health, core_defense;
    std::vector<int> core_size, core_blueprint_percentage, core_blueprint_max_amount;
    SHEET(VoidBreaker_PlanetsConfig_CoreGeneration, planet_id, level_id, core_health, core_defense, core_size,
          core_blueprint_percentage, core_blueprint_max_amount)
};

struct VoidBreaker_PlanetsConfig_EnemyGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> enemies;
    std::vector<int> max_enemies;
    std::vector<double> multiplier;
    SHEET(VoidBreaker_PlanetsConfig_EnemyGeneration, planet_id, level_id, enemies, max_enemies, multiplier)
};

struct VoidBreaker_PlanetsConfig_PlanetGeneration {
    std::vector<int> planet_id;
    std::vector<std::string> resource_type;
    std::vector<int> layer_resource_amount;
    std::vector<float> layer_radius, layer_alpha;
    SHEET(VoidBreaker_PlanetsConfig_PlanetGeneration, planet_id, resource_type, layer_resource_amount, layer_radius,
          layer_alpha)
};

struct VoidBreaker_PlanetsConfig_PlanetLevelHealth {
    std::vector<int> planet_id, level_id;
    std::vector<double> resource_health, resource_amount, resource_mindamage;
    SHEET(VoidBreaker_PlanetsConfig_PlanetLevelHealth, planet_id, level_id, resource_health, resource_amount,
          resource_mindamage)
};

struct VoidBreaker_UpgradesConfig_CurrencyIds {
    std::vector<int> cost_type;
    std::vector<std::string> resource_name;
    SHEET(VoidBreaker_UpgradesConfig_CurrencyIds, cost_type, resource_name)
};

struct VoidBreaker_UpgradesConfig_UnlockData {
    std::vector<std::string> upgrade_id, prev_upgrade_id;
    std::vector<int> prev_upgradelvl_totease, prev_upgradelvl_toactive;
    std::vector<bool> should_scale;
    SHEET(VoidBreaker_UpgradesConfig_UnlockData, upgrade_id, prev_upgrade_id, prev_upgradelvl_totease,
          prev_upgradelvl_toactive, should_scale)
};

struct VoidBreaker_UpgradesConfig_UpgradeThresholds {
    std::vector<std::string> upgrade_key;
    std::vector<int> threshold_1, threshold_2, threshold_3;
    SHEET(VoidBreaker_UpgradesConfig_UpgradeThresholds, upgrade_key, threshold_1, threshold_2, threshold_3)
};

struct VoidBreaker_UpgradesConfig_Upgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    SHEET(VoidBreaker_UpgradesConfig_Upgrades, id, level, effectvalue, costtype_1, costamount_1, costtype_2,
          costamount_2, costtype_3, costamount_3)
};
