// Benchmark: calls to the game server after 300 days of play. The server runs inside the game, so they take time from
// frames. Also measures how long it takes to compute all bots.
#include <unistd.h>

#include "programs/Bench.h"
#include "server/Calendar.h"
#include "server/LocalGameServer.h"
#include "server/Pilots.h"

using namespace Server;

namespace {
/// Runs frames until the task has ended.
template <class T>
Task<T> Finish(Task<T> task) {
    while (task.State() == TaskState::Pending) TaskLoop::Get().Frame(1.0 / 60, 1.0 / 60);
    return task;
}

/// A server with one player, who has joined a guild and taken part in events for 100 days.
struct BusyServer {
    const std::string folder = Format("/dev/shm/kestrium-serverbench-{0}", {getpid()});
    Clock clock{(WorldBegin + 200 * Day) * 1000};
    Random random{7};
    ServiceControl control{clock, random, DataFolder{folder}, true};
    LocalGameServer server{control, random};
    const std::string me = Finish(server.LogIn("me")).Result().userId;
    std::string guild;

    BusyServer() {
        Call("update_user_profile");
        guild = Call("get_guild_profiles").At("data.guildProfiles.0.guildId")->AsText();
        Call("apply_guild_member");
        for (int day = 200; day < 300; day += 3) {
            clock.MoveUtc((WorldBegin + day * Day) * 1000 - clock.UtcMilliseconds());
            for (const char* board : {"void_breaker_leaderboard", "survival_leaderboard", "dig_event_leaderboard"})
                Call("update_user_league_score", board);
        }
    }
    ~BusyServer() { Files::RemoveFolder(folder); }
    Json Call(const char* procedure, const char* board = "") {
        const std::string payload =
            Format(R"({"leaderboardId":"{0}","guildId":"{1}","userId":"{2}","guildName":"","random":true,"amount":10,)"
                   R"("score":10,"displayName":"Wren","powerLevel":252000.7,"uniqueCoresDestroyed":52})",
                   {board, guild, me});
        return Json::Parse(Finish(server.Call(procedure, payload)).Result());
    }
};
}  // namespace

int main() {
    BusyServer busy;
    bool isFine = true;
    for (const auto& [procedure, board] : std::initializer_list<std::pair<const char*, const char*>>{
             {"update_user_profile", ""},
             {"get_pvp_profile", ""},
             {"get_global_leaderboard", "campaign_ranked_power_leaderboard"},
             {"get_user_league_leaderboard", "void_breaker_leaderboard"},
             {"get_user_arena_leaderboard", "arena_adventure_leaderboard"},
             {"get_guild_power_level_leaderboard", "guild_global_power_leaderboard"},
             {"get_guild_profiles", ""},
             {"get_guild_members", ""},
             {"get_guild_upgrade_tree", ""},
             {"get_user_guilds_boss_leaderboard", "guilds_boss_leaderboard"},
             {"get_mailbox_messages", ""}})
        isFine &= Measure(procedure, 2,
                          [&, name = procedure, of = board] { isFine &= busy.Call(name, of)["code"].AsInt() == 200; });

    LocalGameSocket socket(busy.server, busy.control);
    const auto connected = Finish(socket.Connect());
    const auto joined = Finish(socket.Join(busy.guild));
    isFine &= Measure("socket, once a second", 2, [&] {
        busy.clock.Sleep(1.1);
        socket.Tick();
    });
    const Pilots pilots(7);
    int day = 0;
    isFine &= Measure("all bots", 1, [&] { pilots.All(WorldBegin + day++ * Day); });
    return isFine ? 0 : 1;
}
