#pragma once
#include "backend/calls/ReplyCache.h"
#include "backend/profiles/PlayerProfile.h"

/// Tells others who the player is, and him who they are.
class PlayerProfileEndpoint {
public:
    explicit PlayerProfileEndpoint(ConnectionService& server) : _server(server) {}
    /// The same answer for five minutes.
    Task<Response<PvpProfile>> GetPvpProfile(std::string playerId);
    Task<Response<>> UpdatePlayerProfile(PlayerData player);
    /// OK without a call within 30 seconds of the last try: what changed meanwhile goes with the next one.
    Task<Response<>> UpdatePlayerProfileThrottled(PlayerData player);

private:
    ConnectionService& _server;
    std::unordered_map<std::string, ReplyCache<PvpProfile>> _profiles;
    ReplyCache<bool> _wasToldJustNow{_server, 30};
};
