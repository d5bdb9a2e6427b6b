#pragma once
#include "server/Boards.h"

namespace Server {
/// Boards of events, on which a player competes with 49 rivals of his strength. Whoever ends high rises to the next
/// league, where they do more.
struct LeagueRules {
    static constexpr int Leagues = 5, Group = 50, Rise = 10, Fall = 10;
    /// For a match with the rival in this row of the player's choice: the first is the strongest.
    static constexpr int WinPoints[]{20, 15, 10, 8, 6}, LosePoints[]{-5, -8, -10, -10, -10};
};
inline constexpr std::string_view ArenaBoard = "arena_adventure_leaderboard";

/// The player's part in the present event, or in the last one; at the first contact he gets his rivals.
LeagueSave& Enter(ServerCall& call, std::string_view board);
/// All of the group, in order, as of now or of the event's end.
std::vector<BoardRow> GroupOf(const ServerCall& call, const Account& account, const LeagueSave& part);

/// The best counts.
void AddLeagueScore(ServerCall& call, const SentScore& sent);
/// For the game, which asks for it after the event and turns it into prizes.
void KeepResult(Account& account, std::string_view board, const EventRun& run, int rotation, int rank, double score);
/// Whatever has ended since the last call: keeps the result, and moves the player to his next league.
void EndEvents(ServerCall& call);
/// The same for a day of the guilds' boss.
void EndBossDay(ServerCall& call);

// What others can speak of; as of that moment.
double BossDamageOf(const Pilots& pilots, const Guild& guild, const Pilot& pilot, int64_t at);
int BossPlaceOf(const ServerCall& call, std::string_view guildId, int64_t at);
/// A rival's score on one of the caller's boards, or his place in the arena; empty if he is on none.
std::string ResultOf(const ServerCall& call, PilotId rival, std::string_view board, int64_t at);
}  // namespace Server
