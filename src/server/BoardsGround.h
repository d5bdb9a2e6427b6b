#pragma once
#include "server/Calendar.h"
#include "server/ServerGround.h"

/// More than a year, forwards and back.
inline std::vector<int64_t> Walk() {
    std::vector<int64_t> moments;
    for (int day = 0; day < 440; day += 5) moments.push_back(Server::WorldBegin + day * Server::Day + day * 4321);
    const std::vector<int64_t> back(moments.rbegin(), moments.rend());
    moments.insert(moments.end(), back.begin(), back.end());
    return moments;
}

/// Seconds; the best of several tries, since others use this machine, too. Checked builds are slower.
template <class F>
double QuickestOf(int tries, F&& deed) {
#if __has_feature(address_sanitizer)
    constexpr double Slowness = 10;
#else
    constexpr double Slowness = 1;
#endif
    double quickest = 1;
    for (int i = 0; i < tries; i++) {
        const auto start = std::chrono::steady_clock::now();
        deed();
        quickest = std::min(quickest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return quickest / Slowness;
}

/// For tests of boards: whatever they read is checked as a whole.
struct Boards : ServerGround {
    static bool IsFinite(const Json& value) {
        if (value.IsNumber()) return std::isfinite(value.AsDouble());
        for (const Json& item : value.Items())
            if (!IsFinite(item)) return false;
        for (const JsonMember& member : value.Members())
            if (!IsFinite(member.value)) return false;
        return true;
    }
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
