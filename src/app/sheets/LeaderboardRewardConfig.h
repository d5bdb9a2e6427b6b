/*
 * Holds the leaderboard rewards of five contests by column, a table for each. A row gives the
 * reward for places between interval_min and interval_max within a rotation. The structs spell out
 * the columns of LeaderboardRewardColumns themselves instead of deriving from it, so a change
 * there doesn't reach them.
 */
#pragma once
#include "app/sheets/Cells.h"

/* Rows of one rotation_id belong together: a place is looked up among them by its interval. */
struct LeaderboardRewardConfig_ArenaContent {
    std::vector<int> rotation_id, interval_min, interval_max;
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    SHEET(LeaderboardRewardConfig_ArenaContent, rotation_id, interval_min, interval_max, reward, style_tag)
};

struct LeaderboardRewardConfig_DigEventContent {
    std::vector<int> rotation_id, interval_min, interval_max;
    /* One interval can bring several rewards, since the cell is a list of kind, id and amount. */
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    SHEET(LeaderboardRewardConfig_DigEventContent, rotation_id, interval_min, interval_max, reward, style_tag)
};

struct LeaderboardRewardConfig_GuildBossRewards {
    std::vector<int> rotation_id, interval_min, interval_max;
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    SHEET(LeaderboardRewardConfig_GuildBossRewards, rotation_id, interval_min, interval_max, reward, style_tag)
};

struct LeaderboardRewardConfig_SurvivalContent {
    std::vector<int> rotation_id, interval_min, interval_max;
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    SHEET(LeaderboardRewardConfig_SurvivalContent, rotation_id, interval_min, interval_max, reward, style_tag)
};

/* The five structs are unrelated types despite equal members, so code that serves them together
   has to be a template. */
struct LeaderboardRewardConfig_VoidBreakerContent {
    std::vector<int> rotation_id, interval_min, interval_max;
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    SHEET(LeaderboardRewardConfig_VoidBreakerContent, rotation_id, interval_min, interval_max, reward, style_tag)
};
