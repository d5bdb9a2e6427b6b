#pragma once
#include "engine/core/Fields.h"

// The server shares no type with the game, only the words of calls; so its names stand apart.
namespace Server {

// What is kept in account/server.json: only what players did. The other pilots follow from seed and clock.

inline namespace ServerRecords {  // the game has a ShipData and a Profile of its own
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
}  // namespace ServerRecords

/// What somebody has reached on a board.
struct BoardScore {
    std::string board;
    double score = 0;
    std::vector<double> subscores;
    int64_t time = 0;  // Unix seconds
    FIELDS(board, score, subscores, time)
};

struct Account {
    std::string identity;  // opens the account: never sent to anybody
    Profile profile;
    std::vector<BoardScore> scores;
    FIELDS(identity, profile, scores)
};

struct ServerSave {
    uint64_t seed = 0;  // of the world around the players
    std::vector<Account> accounts;
    FIELDS(seed, accounts)

    Account* Find(std::string_view userId) {
        for (Account& account : accounts)
            if (account.profile.userId == userId) return &account;
        return nullptr;
    }
};
}  // namespace Server
