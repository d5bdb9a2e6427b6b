#include "backend/arena/ArenaEndpoint.h"
#include "backend/identity/Authentication.h"
#include "compose/TestGame.h"
#include "persistence/SaveCommands.h"
#include "persistence/SaveRoot.h"

namespace {
/// The whole game with its own server.
struct ServerCalls : testing::Test {
    std::string folder = TestFolder("calls");
    TestGame game = TestGame(OptionsOf(folder));
    static EngineOptions OptionsOf(const std::string& folder) {
        EngineOptions options;
        options.dataFolder = folder;
        return options;
    }
    ServerCalls() {
        game.Until(
            [this] { return game.Service<ConnectionService>().GetConnectionStatus() == ConnectionStatus::Connected; });
    }
    ~ServerCalls() override { Files::RemoveFolder(folder); }
    std::string PlayerId() { return game.Service<ICommandApplier>().Get<SaveRoot>().GameServerID; }
    template <class T>
    T Data(const Task<Response<T>>& task) {
        game.Until([&] { return !task.IsRunning(); });
        EXPECT_EQ(task.Result().Code, ResponseCode::OK);
        return task.Result().Data;
    }
};
}  // namespace

TEST_F(ServerCalls, OthersSeeWhatThePlayerFlies) {
    std::string said;
    const size_t listener = Log::Listen([&](LogLevel, std::string_view line) { said += line; });
    Data(game.Service<ArenaEndpoint>().RegisterPvpProfileForLeaderboard());
    const auto seen =
        Data(game.Service<ConnectionService>().Call<PvpProfile>("get_pvp_profile", {{"userId", PlayerId()}}));
    const PlayerData own = game.Service<IPlayerDataExtractor>().Extract();
    EXPECT_EQ(seen.userShip.shipId, own.shipData.shipId);
    ASSERT_FALSE(own.statData.empty());
    EXPECT_EQ(ToJson(seen.userStats.stats.at(0)), ToJson(own.statData[0]));
    Log::EndListening(listener);
    const std::string secret = game.Service<ICommandApplier>().Get<SaveRoot>().AuthenticationUserID;
    EXPECT_EQ(said.find(secret), std::string::npos) << "it opens the account";
}

TEST_F(ServerCalls, BothSidesMeanTheSame) {
    auto& boards = game.Service<Leaderboards>();
    auto& arena = game.Service<ArenaEndpoint>();
    auto& power = boards.Get(LeaderboardId::GlobalPower);
    Data(power.AddLeaderboardScore(25));
    EXPECT_TRUE(std::ranges::any_of(Data(power.GetLeaderboard()).leaderboardRecords, [&](const auto& row) {
        return row.userId == PlayerId() && row.score == 25 && row.rank > 0;
    }));
    const auto rivals = Data(arena.GetLeaderboard()).leaderboardRecords;
    ASSERT_GT(rivals.size(), 2u);
    const auto& rival = rivals[rivals[0].userId == PlayerId()];
    const int week = Data(arena.GetArenaInfo()).eventId;
    EXPECT_GT(week, 0);
    EXPECT_GT(Data(arena.SubmitMatchResult(rival.userId, 0, true, week)).userDeltaPoints, 0);
    EXPECT_EQ(Data(boards.leagueResults.GetLeaderboardFullInfo(LeaderboardId::Arena)).bucketCapacity, 50);
    EXPECT_GT(Data(boards.leagueResults.GetLeaderboardInfo(LeaderboardId::Arena)).RotationId, 0);
}
