#pragma once
#include "app/sheets/Cells.h"

struct SurvivalMode_Config_BonusOffers {
    std::vector<int> rotation_id;
    std::vector<StringDoubleList> offerbonuses;
    SHEET(SurvivalMode_Config_BonusOffers, rotation_id, offerbonuses)
};

struct SurvivalMode_Config_BossStats {
    std::vector<std::string> boss_id;
    std::vector<double> attack, defense, health;
    SHEET(SurvivalMode_Config_BossStats, boss_id, attack, defense, health)
};

struct SurvivalMode_Config_Discount {
    std::vector<int> rotation_id, premium_value_percent, premium_plus_value_percent;
    SHEET(SurvivalMode_Config_Discount, rotation_id, premium_value_percent, premium_plus_value_percent)
};

struct SurvivalMode_Config_EnemyWaves {
    std::vector<int> wave_id;
    std::vector<StringDoubleList> enemies_weight;
    std::vector<int> enemies_per_wave;
    std::vector<float> spawn_duration;
    std::vector<double> wave_atk_multiplier, wave_def_multiplier, wave_hp_multiplier;
    std::vector<float> pickup_spawn_chance;
    std::vector<StringDoubleList> pickup_weight;
    std::vector<double> survivor_resource_reward;
    SHEET(SurvivalMode_Config_EnemyWaves, wave_id, enemies_weight, enemies_per_wave, spawn_duration,
          wave_atk_multiplier, wave_def_multiplier, wave_hp_multiplier, pickup_spawn_chance, pickup_weight,
          survivor_resource_reward)
};

struct SurvivalMode_Config_PlayerLevel {
    std::vector<int> level;
    std::vector<double> total_experience;
    SHEET(SurvivalMode_Config_PlayerLevel, level, total_experience)
};

struct SurvivalMode_Config_PreviewRewards {
    std::vector<int> rotation_id;
    std::vector<StringStringDoubleList> preview_reward;
    SHEET(SurvivalMode_Config_PreviewRewards, rotation_id, preview_reward)
};

struct SurvivalMode_Config_RewardLanesContent {
    std::vector<std::string> id;
    std::vector<int> rotation_id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> normal_reward, premium_reward, premium_plusl_reward;
    SHEET(SurvivalMode_Config_RewardLanesContent, id, rotation_id, cost, normal_reward, premium_reward,
          premium_plusl_reward)
};

struct SurvivalMode_UpgradesConfig_CurrencyIds {
    std::vector<int> cost_type;
    std::vector<std::string> resource_name;
    SHEET(SurvivalMode_UpgradesConfig_CurrencyIds, cost_type, resource_name)
};

struct SurvivalMode_UpgradesConfig_UnlockData {
    std::vector<std::string> upgrade_id, prev_upgrade_id;
    std::vector<int> prev_upgradelvl_totease, prev_upgradelvl_toactive;
    std::vector<bool> should_scale;
    SHEET(SurvivalMode_UpgradesConfig_UnlockData, upgrade_id, prev_upgrade_id, prev_upgradelvl_totease,
          prev_upgradelvl_toactive, should_scale)
};

struct SurvivalMode_UpgradesConfig_UpgradeThresholds {
    std::vector<std::string> upgrade_key;
    std::vector<int> threshold_1, threshold_2, threshold_3;
    SHEET(SurvivalMode_UpgradesConfig_UpgradeThresholds, upgrade_key, threshold_1, threshold_2, threshold_3)
};

struct SurvivalMode_UpgradesConfig_Upgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    SHEET(SurvivalMode_UpgradesConfig_Upgrades, id, level, effectvalue, costtype_1, costamount_1, costtype_2,
          costamount_2, costtype_3, costamount_3)
};
