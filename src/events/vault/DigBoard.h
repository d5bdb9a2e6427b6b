#pragma once
#include "economy/rewards/Rewards.h"
#include "persistence/records/Events.h"

class Random;

/// Of one tile of a board. Dug: what lay under it waits for a second tap.
ENUM(CellState, Blocked = 0, Undug = 1, Dug = 2, Empty = 3)

/// Where a board can be dug, in lines of characters: "0" can be, anything else is rock. The first line tells its width.
struct DigPattern {
    int Width = 0;
    std::vector<bool> Cells;  // line by line
    DigPattern() = default;
    explicit DigPattern(std::string_view text);
};

/// What lies under one board.
struct DigLevel {
    int level = 0, pattern_id = 0;
    std::vector<RewardData> level_rewards, portal_reward;
    FIELDS(level, pattern_id, level_rewards, portal_reward)
};

/// The boards of the vault, one below the other; after the last one they begin again.
class DigBoards {
public:
    void Load();
    /// A new one, with everything at a place of its own. It always has its door.
    DigEventPlayFieldSave Generate(int level, Random& random) const;

private:
    OrderedMap<int, DigPattern> _patterns;
    std::vector<DigLevel> _levels;
};
