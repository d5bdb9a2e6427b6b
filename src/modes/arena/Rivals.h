#pragma once
#include "backend/boards/LeaderboardRecords.h"

class Random;

/// Somebody whom the player may fight.
struct ArenaOpponent {
    LeaderboardRecord Record;
    int Rank = 0;        // from 1; 0: his place is not shown
    int GroupIndex = 0;  // 0 to 4: what a match against him is worth

    int PointsToWin() const;
    int PointsToLose() const;
};

/// Picks five rivals from the board of the arena, from its top down to just below the player.
class ArenaOpponentListCalculator {
public:
    /// Places of the board from which one rival is drawn.
    struct Group {
        int StartIndex = 0, EndIndex = 0;  // the end is not part of it
        bool operator==(const Group&) const = default;
    };
    ArenaOpponentListCalculator(std::vector<LeaderboardRecord> board, std::string playerId, Random& random);
    /// None on a board that is too short for them.
    std::vector<Group> GetOpponentGroups() const;
    std::vector<ArenaOpponent> GetOpponentList() const;
    /// The best first; of equals, who was there first.
    static std::vector<LeaderboardRecord> Sort(std::vector<LeaderboardRecord> board);

private:
    std::vector<ArenaOpponent> GetFallbackOpponentList() const;
    std::vector<LeaderboardRecord> _board;  // the best first
    std::string _playerId;
    Random& _random;
};
