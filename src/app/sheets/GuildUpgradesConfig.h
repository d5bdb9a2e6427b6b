/*
 * Holds guild upgrades and what they wait on by column, linked by the upgrade's id.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GuildUpgradesConfig_UnlockData {
    std::vector<std::string> upgrade_id;
    /* A list, so an upgrade can name several before it; EventUpgradeUnlockColumns has room for
       one. */
    std::vector<StringList> prev_upgrade_id;
    SHEET(GuildUpgradesConfig_UnlockData, upgrade_id, prev_upgrade_id)
};

struct GuildUpgradesConfig_Upgrades {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> donationcount;
    SHEET(GuildUpgradesConfig_Upgrades, id, level, effectvalue, donationcount)
};
