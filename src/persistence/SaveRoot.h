#pragma once
#include "engine/core/Fields.h"

/// What belongs to no feature stands in the file beside the records.
struct SaveRoot {
    uint64_t LastCommandID = 0;  // what the next command gets
    std::string AuthenticationUserID, Version, CloudUserID, GameServerID, IosID;
    int64_t PlayTimeInSeconds = 0;
    std::string DeviceId;
    FIELDS(LastCommandID, AuthenticationUserID, Version, CloudUserID, GameServerID, IosID, PlayTimeInSeconds, DeviceId)
};
