#pragma once
#include "server/Calendar.h"

// The server shares no type with the game, only the words of calls; so its names stand apart.
namespace Server {

// What is kept in account/server.json: only what players did. The other pilots follow from seed and clock.

struct SlotData {
    std::string type;
    int index = 0, level = 0;
    std::string itemId;
    FIELDS(type, index, level, itemId)
};
struct ShipData {
    std::string shipId = "Ship0";
    int shipLevel = 0;
    FIELDS(shipId, shipLevel)
};
struct StatData {
    std::string type;
    double value = 0;
    FIELDS(type, value)
};
struct ArtifactData {
    std::string key;
    double level = 0;
    FIELDS(key, level)
};

/// What everybody may know of somebody, be it a player or one of the other pilots.
struct Profile {
    std::string userId, displayName, avatarId = "default", frameId = "default", clientVersion = "0.0.0";
    double powerLevel = 0;
    int uniqueCoresDestroyed = 0;
    int64_t updateTime = 0;  // Unix seconds
    ShipData ship;
    std::vector<SlotData> slots;
    std::vector<StatData> stats;
    std::vector<ArtifactData> artifacts;
    FIELDS(userId, displayName, avatarId, frameId, clientVersion, powerLevel, uniqueCoresDestroyed, updateTime, ship,
           slots, stats, artifacts)
};

/// What somebody has reached on a board.
struct BoardScore {
    std::string board;
    double score = 0;
    std::vector<double> subscores;
    int64_t time = 0;  // Unix seconds
    FIELDS(board, score, subscores, time)
};

/// A player's part in the last event of one kind that he has seen.
struct LeagueSave {
    BoardScore own;
    EventRun run;
    int league = 0, nextLeague = 0;
    std::vector<std::string> rivals;   // as drawn at the first contact; the weakest first
    OrderedMap<std::string, int> won;  // points that rivals have won from him, or lost
    bool tookPart = false, isOver = false;
    FIELDS(own, run, league, nextLeague, rivals, won, tookPart, isOver)
};
/// Where somebody stood in the end. The game turns it into prizes.
struct ResultSave {
    std::string id;
    int rank = 0;
    double score = 0;
    int eventId = 0;
    std::string leaderboardId;
    int rotationId = 0;
    int64_t end = 0;
    FIELDS(id, rank, score, eventId, leaderboardId, rotationId, end)
};

/// What a player has given to his guild's upgrades, and done to its boss.
struct GiftsSave {
    int season = 0, day = 0;  // ids of their runs
    int inSeason = 0, today = 0;
    FIELDS(season, day, inSeason, today)
};
struct BossSave {
    EventRun run;
    double damage = 0;
    int64_t time = 0;
    FIELDS(run, damage, time)
};

struct LetterSave {
    std::string id, kind;             // its row and its texts
    std::vector<std::string> values;  // that stand in these
    int64_t time = 0;                 // Unix seconds
    int state = 0;                    // unread, read, claimed
    FIELDS(id, kind, values, time, state)
};
struct LetterboxSave {
    int count = 0;                // of all letters that ever came
    int64_t since = 0, seen = 0;  // when the player came first, and last
    std::vector<LetterSave> letters;
    FIELDS(count, since, seen, letters)
};

struct Account {
    std::string identity;  // opens the account: never sent to anybody
    Profile profile;
    std::vector<BoardScore> scores;
    std::vector<LeagueSave> leagues;
    std::vector<ResultSave> results;
    GiftsSave gifts;
    BossSave boss;
    LetterboxSave letterbox;
    FIELDS(identity, profile, scores, leagues, results, gifts, boss, letterbox)
};

struct MemberSave {
    std::string userId;
    int role = 2;  // 0: leads
    int64_t since = 0;
    FIELDS(userId, role, since)
};
/// A line of a guild's channel.
struct MessageSave {
    std::string id, senderId, username;
    int code = 0;
    std::string content;
    int64_t time = 0;  // Unix milliseconds
    FIELDS(id, senderId, username, code, content, time)
};
/// A guild that players have founded, or what they have changed in another one.
struct GuildSave {
    std::string id, name, avatarId;
    bool open = false, isFounded = false;
    std::vector<MemberSave> members, requests;
    int64_t tended = 0;                         // up to when others have come and given
    OrderedMap<std::string, double> upgrades;   // progress
    std::vector<MessageSave> messages, coming;  // the latter are still to be said
    FIELDS(id, name, avatarId, open, isFounded, members, requests, tended, upgrades, messages, coming)
};

struct ServerSave {
    uint64_t seed = 0;  // of the world around the players
    std::vector<Account> accounts;
    std::vector<GuildSave> guilds;
    FIELDS(seed, accounts, guilds)

    Account* Find(std::string_view userId) {
        for (Account& account : accounts)
            if (account.profile.userId == userId) return &account;
        return nullptr;
    }
};
}  // namespace Server
