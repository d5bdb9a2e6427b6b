#pragma once
#include <deque>

#include "backend/boards/LeaderboardRecords.h"
#include "backend/calls/ReplyCache.h"

/// The names of the boards, in calls, results and prize tables.
namespace LeaderboardId {
inline constexpr const char *GlobalPower = "campaign_ranked_power_leaderboard",
                            *GlobalUniqueCores = "campaign_ranked_unique_cores_leaderboard",
                            *GlobalHardUniqueCores = "campaign_hard_cores_leaderboard",
                            *VoidBreaker = "void_breaker_leaderboard", *Survival = "survival_leaderboard",
                            *DigEvent = "dig_event_leaderboard", *Arena = "arena_adventure_leaderboard",
                            *GuildsBoss = "guilds_boss_leaderboard", *GuildPower = "guild_global_power_leaderboard",
                            *GuildSkillTree = "guild_upgrade_tree_leaderboard";
}

/// What sets one board apart from the others.
struct Board {
    const char *id, *readProcedure;
    bool takesScores = false;   // the game tells them; the server counts the others by itself
    bool hasSubScores = false;  // a second number decides among equals
    bool isAskedAnew = false;   // what the player has just done for his guild must stand there
};

/// One board of players or of guilds.
template <class Records>
class BoardEndpoint {
public:
    BoardEndpoint(ConnectionService& server, const Board& board) : _server(server), _board(board) {}
    virtual ~BoardEndpoint() = default;
    std::string GetLeaderboardId() const { return _board.id; }
    /// The same answer for 30 seconds.
    virtual Task<Response<Records>> GetLeaderboard() {
        if (_board.isAskedAnew) ClearCache();
        return Read(_board.readProcedure);
    }
    /// True when it is time to read a shown board again.
    bool IsCachePresentAndExpired() const { return _records.IsPresentAndExpired(); }
    void ClearCache() { _records.Clear(); }

protected:
    Task<Response<Records>> Read(const char* procedure) {
        return _records.Ask(procedure, {{"leaderboardId", _board.id}});
    }
    ConnectionService& _server;
    const Board _board;
    ReplyCache<Records> _records{_server, 30};
};
using GuildLeaderboardEndpoint = BoardEndpoint<GuildLeaderboardRecords>;

class LeaderboardEndpoint : public BoardEndpoint<LeaderboardRecords> {
public:
    using BoardEndpoint::BoardEndpoint;
    /// A score that was taken within the last day is not sent again. Cancelled where the game has none to tell.
    virtual Task<Response<>> AddLeaderboardScore(double score, double subScore = 0);

private:
    ReplyCache<double> _score{_server, 86400};
};

struct ResultProcedures {
    const char *result, *remove, *info;
    double secondsOfInfo;
};
inline constexpr ResultProcedures GlobalResults{"get_user_leaderboard_result", "delete_user_leaderboard_result",
                                                "get_leaderboard_info", 3600},
    LeagueResults{"get_league_leaderboard_user_result", "delete_league_leaderboard_user_result",
                  "get_league_leaderboard_info", 30};

/// The player's place on boards that have ended, and what the running ones promise.
class LeaderboardResultEndpoint {
public:
    LeaderboardResultEndpoint(ConnectionService& server, const ResultProcedures& procedures)
        : _server(server), _procedures(procedures) {}
    virtual ~LeaderboardResultEndpoint() = default;
    /// NotFound: he has no place there, or not yet. An id is the board's, "_", and the event's.
    Task<Response<LeaderboardResult>> GetLeaderboardResult(std::string resultId);
    Task<Response<>> DeleteLeaderboardResult(std::string resultId);
    virtual Task<Response<LeaderboardInfo>> GetLeaderboardInfo(std::string leaderboardId);
    Task<Response<LeagueLeaderboardFullInfo>> GetLeaderboardFullInfo(std::string leaderboardId);

protected:
    ConnectionService& _server;

private:
    const ResultProcedures _procedures;
    std::unordered_map<std::string, ReplyCache<LeaderboardInfo>> _infos;
    std::unordered_map<std::string, ReplyCache<LeagueLeaderboardFullInfo>> _fullInfos;
};

/// All boards but the arena's, which knows how to enter it.
class Leaderboards {
public:
    explicit Leaderboards(ConnectionService& server);
    /// Of players. Throws std::out_of_range for a board that there is not.
    LeaderboardEndpoint& Get(std::string_view leaderboardId);
    GuildLeaderboardEndpoint guildPower, guildsBoss;
    LeaderboardResultEndpoint globalResults, leagueResults;

private:
    std::deque<LeaderboardEndpoint> _boards;
};
