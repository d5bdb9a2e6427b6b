#pragma once
#include "backend/calls/PlayerText.h"

// Who a player is and what he flies, as it travels to the server and from there to others.

struct UserProfileStorage {
    std::string avatarId, frameId;
    double powerLevel = 0;
    std::string clientVersion;
    int uniqueCoresDestroyed = 0;
    FIELDS(avatarId, frameId, powerLevel, clientVersion, uniqueCoresDestroyed)
};
struct UserProfile {
    std::string userId;
    PlayerName displayName;
    bool online = false;
    int64_t updateTime = 0;  // Unix seconds
    UserProfileStorage userProfileStorage;
    FIELDS(userId, displayName, online, updateTime, userProfileStorage)
};

struct ProfileSlot {
    std::string type;  // the name of an ItemType
    int index = 0, level = 0;
    std::string itemId;  // empty: nothing sits there
    FIELDS(type, index, level, itemId)
};
struct ProfileShip {
    std::string shipId;
    int shipLevel = 0;
    FIELDS(shipId, shipLevel)
};
struct ProfileArtifact {
    std::string key;
    double level = 0;
    FIELDS(key, level)
};
/// A stat by the name of its StatGroup, or a balance by its currency.
struct ProfileValue {
    std::string type;
    double value = 0;
    FIELDS(type, value)
};

/// All that the player tells of himself.
struct PlayerData {
    std::string displayName, avatarId, frameId;
    double powerLevel = 0;
    int uniqueCoresDestroyed = 0;
    std::vector<ProfileSlot> slotData;
    ProfileShip shipData;
    std::vector<ProfileValue> statData;
    std::vector<ProfileArtifact> artifactData;
    std::vector<ProfileValue> resourceData;
    FIELDS(displayName, avatarId, frameId, powerLevel, uniqueCoresDestroyed, slotData, shipData, statData, artifactData,
           resourceData)
};
struct Payload;
/// Without the values that say nothing: an empty name would replace the one the server has.
Payload ToPayload(const PlayerData& player);
/// Reads it from his save, his ship and his purse.
class IPlayerDataExtractor {
public:
    virtual ~IPlayerDataExtractor() = default;
    virtual PlayerData Extract() const = 0;
};

/// Somebody else's profile, with what it takes to fight him.
struct PvpProfile {
    struct Stats {
        std::vector<ProfileValue> stats;
        FIELDS(stats)
    };
    struct Equipment {
        std::vector<ProfileSlot> equipmentSlots;
        FIELDS(equipmentSlots)
    };
    struct Artifacts {
        std::vector<ProfileArtifact> artifacts;
        FIELDS(artifacts)
    };
    struct Guild {
        std::string guildId;
        PlayerName guildName;
        std::string avatarId;
        FIELDS(guildId, guildName, avatarId)
    };
    UserProfile userProfile;
    Stats userStats;
    ProfileShip userShip;
    Equipment userEquipment;
    Artifacts userArtifacts;
    std::vector<Guild> userGuilds;
    FIELDS(userProfile, userStats, userShip, userEquipment, userArtifacts, userGuilds)
};
