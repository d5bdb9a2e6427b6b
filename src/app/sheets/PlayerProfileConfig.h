#pragma once
#include "app/sheets/Cells.h"

struct PlayerProfileConfig_BaseSettings {
    std::vector<int> free_nickname_change_count;
    std::vector<double> change_nickname_gems_price;
    SHEET(PlayerProfileConfig_BaseSettings, free_nickname_change_count, change_nickname_gems_price)
};
