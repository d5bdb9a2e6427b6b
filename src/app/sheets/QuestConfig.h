#pragma once
#include "app/sheets/Cells.h"

struct QuestConfig_BattlePassQuestConfig {
    std::vector<std::string> quest_id;
    std::vector<int> quest_type;
    std::vector<std::string> reward_type;
    std::vector<StringDoubleList> reward, task;
    std::vector<int> time_type;
    std::vector<std::string> desc;
    SHEET(QuestConfig_BattlePassQuestConfig, quest_id, quest_type, reward_type, reward, task, time_type, desc)
};

struct QuestConfig_MilestoneRewards {
    std::vector<std::string> type;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> rewards;
    SHEET(QuestConfig_MilestoneRewards, type, cost, rewards)
};
