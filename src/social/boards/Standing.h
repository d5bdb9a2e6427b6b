#pragma once
#include "backend/boards/LeaderboardRecords.h"

/// Who comes first. The boards of all players keep the places that the server gives; the others are put in order here,
/// so that a result counts as soon as it is there.
ENUM(Sorting, Ascending, Descending, ByRank)

/// Above 0 if `x` stands above `y` where the highest score wins. Of equals the one with a second score is ahead, then
/// the higher second score, then whoever got there first.
int CompareEntries(const LeaderboardEntry& x, const LeaderboardEntry& y);

/// The rows of one board as they are shown.
struct Standing {
    std::vector<LeaderboardEntry> Rows;
    int Place = 0;  // of the player; 0: none

    /// Puts the rows in order, with the player among them. He and his row there take the better of both results.
    static Standing Of(std::vector<LeaderboardEntry> rows, LeaderboardEntry* player, Sorting sorting);
};
