#pragma once
#include "app/sheets/Columns.h"

SHEET_OF(UpgradeColumns, UpgradesConfig_AttackUpgrades)
SHEET_OF(UpgradeCurrencyColumns, UpgradesConfig_CurrencyIds)
SHEET_OF(UpgradeColumns, UpgradesConfig_DefenceUpgrades)
SHEET_OF(UpgradeColumns, UpgradesConfig_EconomyUpgrades)

struct UpgradesConfig_UnlockData {
    std::vector<std::string> upgrade_id, prev_upgrade_id;
    std::vector<int> prev_upgradelvl_totease, prev_upgradelvl_toactive;
    SHEET(UpgradesConfig_UnlockData, upgrade_id, prev_upgrade_id, prev_upgradelvl_totease, prev_upgradelvl_toactive)
};

SHEET_OF(UpgradeThresholdColumns, UpgradesConfig_UpgradeThresholds)
