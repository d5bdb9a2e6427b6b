#pragma once
#include "app/sheets/Columns.h"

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

SHEET_OF(RewardLaneColumns, SurvivalMode_Config_RewardLanesContent)
SHEET_OF(UpgradeCurrencyColumns, SurvivalMode_UpgradesConfig_CurrencyIds)
SHEET_OF(EventUpgradeUnlockColumns, SurvivalMode_UpgradesConfig_UnlockData)
SHEET_OF(UpgradeThresholdColumns, SurvivalMode_UpgradesConfig_UpgradeThresholds)
SHEET_OF(UpgradeColumns, SurvivalMode_UpgradesConfig_Upgrades)
