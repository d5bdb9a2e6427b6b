#pragma once
#include "app/sheets/Cells.h"

struct UpgradesConfig_AttackUpgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    SHEET(UpgradesConfig_AttackUpgrades, id, level, effectvalue, costtype_1, costamount_1, costtype_2, costamount_2,
          costtype_3, costamount_3)
};

struct UpgradesConfig_CurrencyIds {
    std::vector<int> cost_type;
    std::vector<std::string> resource_name;
    SHEET(UpgradesConfig_CurrencyIds, cost_type, resource_name)
};

struct UpgradesConfig_DefenceUpgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    SHEET(UpgradesConfig_DefenceUpgrades, id, level, effectvalue, costtype_1, costamount_1, costtype_2, costamount_2,
          costtype_3, costamount_3)
};

struct UpgradesConfig_EconomyUpgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    SHEET(UpgradesConfig_EconomyUpgrades, id, level, effectvalue, costtype_1, costamount_1, costtype_2, costamount_2,
          costtype_3, costamount_3)
};

struct UpgradesConfig_UnlockData {
    std::vector<std::string> upgrade_id, prev_upgrade_id;
    std::vector<int> prev_upgradelvl_totease, prev_upgradelvl_toactive;
    SHEET(UpgradesConfig_UnlockData, upgrade_id, prev_upgrade_id, prev_upgradelvl_totease, prev_upgradelvl_toactive)
};

struct UpgradesConfig_UpgradeThresholds {
    std::vector<std::string> upgrade_key;
    std::vector<int> threshold_1, threshold_2, threshold_3;
    SHEET(UpgradesConfig_UpgradeThresholds, upgrade_key, threshold_1, threshold_2, threshold_3)
};
