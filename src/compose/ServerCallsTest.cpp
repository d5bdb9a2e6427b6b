#include "backend/arena/ArenaEndpoint.h"
#include "backend/identity/Authentication.h"
#include "compose/TestGame.h"
#include "persistence/SaveCommands.h"
#include "persistence/SaveRoot.h"

/// The whole game with its own server.
TEST(ServerCalls, OthersSeeWhatThePlayerFlies) {
    std::string said;
    const size_t listener = Log::Listen([&](LogLevel, std::string_view line) { said += line; });
    EngineOptions options;
    options.dataFolder = TestFolder("calls");
    TestGame game(options);
    auto& server = game.Service<ConnectionService>();
    game.Until([&] { return server.GetConnectionStatus() == ConnectionStatus::Connected; });
    const auto registered = game.Service<ArenaEndpoint>().RegisterPvpProfileForLeaderboard();
    game.Until([&] { return !registered.IsRunning(); });
    EXPECT_TRUE(registered.Result().IsOk());

    const SaveRoot player = game.Service<ICommandApplier>().Get<SaveRoot>();
    const auto seen = server.Call<PvpProfile>("get_pvp_profile", {{"userId", player.GameServerID}});
    game.Until([&] { return !seen.IsRunning(); });
    ASSERT_TRUE(seen.Result().IsOk());
    const PlayerData own = game.Service<IPlayerDataExtractor>().Extract();
    EXPECT_EQ(seen.Result().Data.userShip.shipId, own.shipData.shipId);
    ASSERT_FALSE(own.statData.empty());
    EXPECT_EQ(ToJson(seen.Result().Data.userStats.stats.at(0)), ToJson(own.statData[0]));

    auto& board = game.Service<Leaderboards>().Get(LeaderboardId::GlobalPower);
    const auto sent = board.AddLeaderboardScore(25);
    game.Until([&] { return !sent.IsRunning(); });
    EXPECT_TRUE(sent.Result().IsOk());
    const auto rows = board.GetLeaderboard();
    game.Until([&] { return !rows.IsRunning(); });
    EXPECT_TRUE(std::ranges::any_of(rows.Result().Data.leaderboardRecords, [&](const LeaderboardRecord& row) {
        return row.userId == player.GameServerID && row.score == 25 && row.rank > 0;
    }));
    Log::EndListening(listener);
    EXPECT_EQ(said.find(player.AuthenticationUserID), std::string::npos) << "the id that opens the account is a secret";
    Files::RemoveFolder(options.dataFolder);
}
