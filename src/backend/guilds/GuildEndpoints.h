#pragma once
#include "backend/boards/Leaderboards.h"

/// What a leader changes; the rest stays.
struct GuildChange {
    std::string guildName, avatarId;  // empty: not this one
    std::optional<bool> open;
};

/// All that the game asks the server about guilds. Some refusals have a code of their own.
class GuildEndpoints {
public:
    explicit GuildEndpoints(ConnectionService& server) : _server(server) {}
    Task<Response<UserGuilds>> GetUserGuilds();
    /// Ten of them. `available`: only those with room.
    Task<Response<GuildProfiles>> GetGuildProfiles(std::string nameFilter, bool available);
    /// Conflict: the name is taken.
    Task<Response<UserGuilds>> CreateGuild(std::string guildName, std::string avatarId, bool open);
    Task<Response<UserGuilds>> UpdateGuild(std::string guildId, GuildChange change);
    /// No guild in the answer: a leader will decide.
    Task<Response<UserGuilds>> ApplyOrJoinToGuild(std::string guildId);
    Task<Response<>> LeaveGuild(std::string guildId);
    Task<Response<GuildMembers>> GetGuildMembers(std::string guildId);
    Task<Response<GuildMembers>> GetGuildApplications(std::string guildId);

    // for leaders
    Task<Response<GuildMembers>> AcceptGuildApplication(std::string guildId, std::string userId);
    /// Also refuses an application.
    Task<Response<>> KickUser(std::string guildId, std::string userId);
    Task<Response<>> PromoteUser(std::string guildId, std::string userId);
    Task<Response<>> DemoteUser(std::string guildId, std::string userId);

    Task<Response<GuildUpgradeTree>> GetGuildUpgradeTree(std::string guildId);
    /// One donation. The tree also comes with UpgradeAlreadyMaxed.
    Task<Response<GuildUpgradeTree>> UpdateGuildUpgrade(std::string guildId, std::string upgradeId, double maxProgress,
                                                        int progressAmount);
    /// The server adds up anew what the members' ships are worth.
    Task<Response<>> RequestUpdateGuildPowerLevel(std::string guildId);

private:
    ConnectionService& _server;
};

/// The boss that all guilds fight for a day. Its results are those of the league boards.
class GuildsBossEndpoint : public LeaderboardResultEndpoint {
public:
    explicit GuildsBossEndpoint(ConnectionService& server);
    Task<Response<GuildsBossInfo>> GetInfo();
    /// Of one fight.
    Task<Response<>> PushDamage(double damage, int eventId);
    /// Of the boss's own board, whichever is asked for.
    Task<Response<LeaderboardInfo>> GetLeaderboardInfo(std::string leaderboardId = {}) override;

private:
    ReplyCache<GuildsBossInfo> _info{_server, 0};
};
