#include <set>

#include "engine/core/Sheet.h"
#include "server/Calendar.h"
#include "server/Pilots.h"
#include "server/ServerGround.h"

using namespace Server;

namespace {
/// The first cells of a table.
std::set<std::string> IdsOf(const std::string& table) {
    std::set<std::string> ids;
    const auto rows = ParseCsv(Assets::Read("sheets/" + table + ".csv"), table);
    for (size_t i = 1; i < rows.size(); i++) ids.insert(rows[i][0]);
    return ids;
}

/// Days of a year and a half, forwards and back.
std::vector<int64_t> Walk() {
    std::vector<int64_t> moments;
    for (int day = 0; day < 550; day += 3) moments.push_back(WorldBegin + day * Day + day * 4321);
    const std::vector<int64_t> back(moments.rbegin(), moments.rend());
    moments.insert(moments.end(), back.begin(), back.end());
    return moments;
}
bool IsFinite(const Json& value) {
    if (value.IsNumber()) return std::isfinite(value.AsDouble());
    for (const Json& item : value.Items())
        if (!IsFinite(item)) return false;
    for (const JsonMember& member : value.Members())
        if (!IsFinite(member.value)) return false;
    return true;
}
}  // namespace

TEST(World, PilotsFlyWhatTheTablesHoldAndOnlyGrow) {
    const auto ships = IdsOf("ShipsConfig_ShipsData"), artifacts = IdsOf("ArtifactsConfig_ArtifactBase");
    auto items = IdsOf("ItemsConfig_ItemBase");
    items.merge(IdsOf("PowerModulesConfig_ItemBase"));
    const Pilots pilots(2026);
    std::unordered_map<std::string, std::pair<int64_t, Profile>> last;
    for (const int64_t now : Walk()) {
        std::set<std::string> names;
        for (const Pilot& pilot : pilots.All(now)) {
            const Profile profile = pilots.ProfileOf(pilot);
            ASSERT_TRUE(names.insert(profile.displayName).second) << profile.displayName;
            ASSERT_TRUE(LetterCount(profile.displayName) <= 18 && profile.updateTime <= now);
            ASSERT_TRUE(ships.contains(profile.ship.shipId) && profile.ship.shipLevel < 50);
            ASSERT_GE(profile.slots.size(), 8u);
            for (const SlotData& slot : profile.slots) ASSERT_TRUE(items.contains(slot.itemId)) << slot.itemId;
            for (const ArtifactData& artifact : profile.artifacts)
                ASSERT_TRUE(artifacts.contains(artifact.key) && artifact.level >= 1 && artifact.level <= 11);

            std::unordered_map<std::string, double> stats;
            for (const StatData& stat : profile.stats) stats[stat.type] = stat.value;
            ASSERT_EQ(profile.powerLevel,
                      stats["Damage"] * 10 * (1 + stats["CriticalChance"] * stats["CriticalDamage"] / 1e4) +
                          (stats["Defense"] * 10 + stats["Health"]) * (1 + stats["LifeSteal"] / 100));

            auto& [time, before] = last[profile.userId];
            const Profile &older = time < now ? before : profile, &newer = time < now ? profile : before;
            if (time > 0) {
                ASSERT_LE(older.powerLevel, newer.powerLevel) << profile.userId;
                ASSERT_LE(older.uniqueCoresDestroyed, newer.uniqueCoresDestroyed);
                ASSERT_LE(older.updateTime, newer.updateTime);
                ASSERT_EQ(older.displayName, newer.displayName);
            }
            time = now;
            before = profile;
        }
    }
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 10; i++) EXPECT_EQ(pilots.All(WorldBegin + i * Day).size(), 300u);
    EXPECT_LT(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), 0.01);
}

TEST(World, APlainPlayerClimbsPastThem) {
    for (const auto& [day, place] : {std::pair(1, 278), {7, 187}, {30, 100}, {90, 42}, {365, 2}}) {
        int above = 0;
        for (uint64_t seed = 1; seed <= 30; seed++)
            for (const Pilot& pilot : Pilots(seed * 977).All(WorldBegin + int64_t(seed) * 11 * Day))
                above += pilot.power > Pilots::PowerAfter(day);
        EXPECT_NEAR(1 + above / 30.0, place, 12) << "day " << day;
    }
}

struct Boards : ServerGround {
    /// The place that the game computes: by score, then the second score, then who was there first.
    static bool IsAbove(const Json& a, const Json& b) {
        if (a["score"].AsDouble() != b["score"].AsDouble()) return a["score"].AsDouble() > b["score"].AsDouble();
        if (a["subscores"] != b["subscores"])
            return a["subscores"][size_t(0)].AsDouble(-1) > b["subscores"][size_t(0)].AsDouble(-1);
        return a["updateTime"].AsInt() <= b["updateTime"].AsInt();
    }
    /// The own row; checks the whole board.
    Json Own(const std::string& procedure, const std::string& board) {
        const Json data = DataOf(procedure, R"({"leaderboardId":")" + board + "\"}");
        const Json::List& rows = data["leaderboardRecords"].Items();
        Json own;
        EXPECT_TRUE(IsFinite(data));
        for (size_t i = 0; i < rows.size(); i++) {
            if (i > 0) {
                EXPECT_TRUE(IsAbove(rows[i - 1], rows[i])) << board << " " << i;
                EXPECT_GT(rows[i]["rank"].AsInt(), rows[i - 1]["rank"].AsInt());
            }
            if (rows[i]["userId"].AsText() != me) continue;
            EXPECT_TRUE(own.IsNull()) << board << ": the player stands there twice";
            own = rows[i];
        }
        EXPECT_FALSE(own.IsNull()) << board << ": the player is missing";
        return own;
    }
    void GoTo(int64_t seconds) { clock.MoveUtc(seconds * 1000 - clock.UtcMilliseconds()); }
};

TEST_F(Boards, ThePlayerStandsOnceOnEveryGlobalBoard) {
    DataOf("update_user_profile", R"({"displayName":"Wren","powerLevel":252000.7,"uniqueCoresDestroyed":52})");
    for (const int64_t now : Walk()) {
        GoTo(now);
        for (const char* board : {"campaign_ranked_power_leaderboard", "campaign_ranked_unique_cores_leaderboard",
                                  "campaign_hard_cores_leaderboard"}) {
            const Json own = Own("get_global_leaderboard", board);
            EXPECT_GE(own["rank"].AsInt(), 1);
            EXPECT_LE(own["rank"].AsInt(), 301);
        }
        if (HasFailure()) FAIL() << "on " << now;
    }
}

TEST_F(Boards, TheBestCoresCountButThePresentPower) {
    const auto send = [&](const char* board, double score) {
        return CodeOf("update_user_league_score", Format(R"({"leaderboardId":"{0}","score":{1}})", {board, score}));
    };
    const char *power = "campaign_ranked_power_leaderboard", *cores = "campaign_ranked_unique_cores_leaderboard";
    const auto kept = [&](const char* board) { return Own("get_global_leaderboard", board)["score"].AsDouble(); };
    EXPECT_EQ(kept(power), 0) << "as the profile says";
    for (const double score : {5000.0, 9000.0, 7000.0}) {
        EXPECT_EQ(send(power, score), 200);
        EXPECT_EQ(send(cores, score), 200);
    }
    EXPECT_EQ(kept(power), 7000);
    EXPECT_EQ(kept(cores), 9000);
    EXPECT_EQ(send(power, -1), 400);
    EXPECT_EQ(send(cores, 1e17), 400);
    EXPECT_EQ(send("no_such_board", 1), 404);
}
