#pragma once
#include "server/Guilds.h"

namespace Server {
/// One line of a board, as it is sent.
struct BoardRow {
    std::string userId;
    double score = 0;
    std::vector<double> subscores;
    double rank = 0, powerLevel = 0;
    std::string displayName, avatarId, frameId = "default";
    int64_t updateTime = 0;
    std::string guildName;
    FIELDS(userId, score, subscores, rank, powerLevel, displayName, avatarId, frameId, updateTime, guildName)
};
struct BoardRows {
    std::vector<BoardRow> leaderboardRecords;
    FIELDS(leaderboardRecords)
};
/// Still without a score.
BoardRow RowOf(const ServerCall& call, const Pilot& pilot);
BoardRow RowOf(const ServerCall& call, const Account& account);
BoardRow RowOf(const ServerCall& call, const Member& member);

/// The game sorts the same way: by score, then by the second one, which beats none, then who was there first.
void Rank(std::vector<BoardRow>& rows);

struct WhichBoard {
    std::string leaderboardId;
    FIELDS(leaderboardId)
};
struct SentScore {
    std::string leaderboardId;
    double score = 0;
    std::optional<std::vector<double>> subScores;
    FIELDS(leaderboardId, score, subScores)
};
}  // namespace Server
