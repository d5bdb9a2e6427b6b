/*
 * Holds the levels, play fields, milestones, previews and quests of a digging event by column. A
 * level's pattern_id leads to an id in PlayFieldPatterns, while the milestone and preview tables
 * are picked by rotation_id.
 */
#pragma once
#include "app/sheets/Cells.h"

struct DigEventConfig_GenerationConfig {
    std::vector<int> level;
    std::vector<StringStringDoubleList> level_rewards, portal_reward;
    std::vector<int> pattern_id;
    SHEET(DigEventConfig_GenerationConfig, level, level_rewards, portal_reward, pattern_id)
};

/* Same columns as MilestoneRewards but for is_replace, so code that handles both can't count on
   that flag here. */
struct DigEventConfig_MilestoneRepeatableRewards {
    std::vector<int> rotation_id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> rewards;
    SHEET(DigEventConfig_MilestoneRepeatableRewards, rotation_id, cost, rewards)
};

/* Without a rotation_id, so a replacement is found by the claimed reward itself, whatever the
   rotation. */
struct DigEventConfig_MilestoneReplacementRewards {
    std::vector<StringStringDoubleList> claimed_reward, replacement_reward;
    SHEET(DigEventConfig_MilestoneReplacementRewards, claimed_reward, replacement_reward)
};

struct DigEventConfig_MilestoneRewards {
    std::vector<int> rotation_id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> rewards;
    /* An int, not a bool like the flags in GameplayPerksConfig and LuckyWheelConfig. */
    std::vector<int> is_replace;
    SHEET(DigEventConfig_MilestoneRewards, rotation_id, cost, rewards, is_replace)
};

struct DigEventConfig_PlayFieldPatterns {
    std::vector<int> id;
    std::vector<std::string> pattern;
    SHEET(DigEventConfig_PlayFieldPatterns, id, pattern)
};

struct DigEventConfig_PreviewRewards {
    std::vector<int> rotation_id;
    std::vector<StringStringDoubleList> preview_reward;
    SHEET(DigEventConfig_PreviewRewards, rotation_id, preview_reward)
};

struct DigEventConfig_Quests {
    /* blocked_by is a plain string, so it has one value for a quest and not a list. */
    std::vector<std::string> id, blocked_by;
    std::vector<StringStringDoubleList> reward;
    std::vector<StringDoubleList> task;
    std::vector<std::string> desc;
    SHEET(DigEventConfig_Quests, id, blocked_by, reward, task, desc)
};
