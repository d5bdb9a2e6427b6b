#pragma once
#include "backend/boards/Leaderboards.h"

class IPlayerDataExtractor;

/// The week of the arena.
struct ArenaInfo {
    int eventId = 0;  // goes back with each match
    std::string leaderboardId;
    int64_t startTime = 0, endTime = 0;  // Unix seconds
    FIELDS(eventId, leaderboardId, startTime, endTime)
};
/// What a match has moved.
struct ArenaSubmitScoreResponse {
    static constexpr double Least = INT32_MIN;  // points can be lost
    int userPoints = 0, userDeltaPoints = 0, opponentPoints = 0, opponentDeltaPoints = 0;
    FIELDS(userPoints, userDeltaPoints, opponentPoints, opponentDeltaPoints)
};

/// In the arena the ships of others fight as their profiles tell. Whoever reads its board to pick a rival can be picked
/// himself from then on.
class ArenaEndpoint : public LeaderboardEndpoint {
public:
    ArenaEndpoint(ConnectionService& server, const IPlayerDataExtractor& player);
    /// Tells the server what the player flies now.
    Task<Response<>> RegisterPvpProfileForLeaderboard();
    /// Registers first, unless that was done within five minutes.
    Task<Response<LeaderboardRecords>> GetLeaderboard() override;
    Task<Response<LeaderboardRecords>> GetLeaderboardWithoutRegister();
    /// Always fine: points come from matches alone.
    Task<Response<>> AddLeaderboardScore(double score, double subScore) override;
    Task<Response<ArenaInfo>> GetArenaInfo();
    /// `index`: the group from which the rival was picked.
    Task<Response<ArenaSubmitScoreResponse>> SubmitMatchResult(std::string opponentId, int index, bool win,
                                                               int eventId);

private:
    const IPlayerDataExtractor& _player;
    ReplyCache<bool> _isRegistered{_server, 300};
    ReplyCache<ArenaInfo> _info{_server, 0};
};
