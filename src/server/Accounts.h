#pragma once
#include "server/Call.h"
#include "server/Save.h"

namespace Server {
/// A person in answers about others.
struct User {
    struct Storage {
        std::string avatarId, frameId;
        double powerLevel = 0;
        std::string clientVersion;
        int uniqueCoresDestroyed = 0;
        FIELDS(avatarId, frameId, powerLevel, clientVersion, uniqueCoresDestroyed)
    };
    std::string userId, displayName;
    bool online = false;
    int64_t updateTime = 0;
    Storage userProfileStorage;
    FIELDS(userId, displayName, online, updateTime, userProfileStorage)
};
User UserOf(const Profile& profile, int64_t now);

/// Of a player or a guild, without outer blanks. Refused unless it has 3 to 18 characters.
std::string ReadName(std::string_view name);

/// The account of this identity; a new one if it has none.
Account& OpenAccount(ServerSave& save, const std::string& identity, Random& random, int64_t now);
/// With all that others could still see of him.
void ForgetAccount(ServerSave& save, const std::string& identity);
}  // namespace Server
