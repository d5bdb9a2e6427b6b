#include "backend/guilds/GuildEndpoints.h"

Task<Response<UserGuilds>> GuildEndpoints::GetUserGuilds() { return _server.Call<UserGuilds>("get_user_guilds"); }

Task<Response<GuildProfiles>> GuildEndpoints::GetGuildProfiles(std::string nameFilter, bool available) {
    const std::string pattern = nameFilter.empty() ? "" : "%" + nameFilter + "%";
    Payload payload{{"guildName", pattern}, {"random", true}, {"amount", 10}};
    if (available) payload.Set("available", true);
    return _server.Call<GuildProfiles>("get_guild_profiles", payload);
}

Task<Response<UserGuilds>> GuildEndpoints::CreateGuild(std::string guildName, std::string avatarId, bool open) {
    return _server.Call<UserGuilds>("create_guild", {{"guildName", guildName}, {"avatarId", avatarId}, {"open", open}});
}
Task<Response<UserGuilds>> GuildEndpoints::UpdateGuild(std::string guildId, GuildChange change) {
    Payload payload{{"guildId", guildId}};
    if (!change.guildName.empty()) payload.Set("guildName", change.guildName);
    if (!change.avatarId.empty()) payload.Set("avatarId", change.avatarId);
    if (change.open) payload.Set("open", *change.open);
    return _server.Call<UserGuilds>("update_guild", payload);
}
Task<Response<UserGuilds>> GuildEndpoints::ApplyOrJoinToGuild(std::string guildId) {
    return _server.Call<UserGuilds>("apply_guild_member", {{"guildId", guildId}});
}
Task<Response<>> GuildEndpoints::LeaveGuild(std::string guildId) {
    return _server.Call("leave_guild", {{"guildId", guildId}});
}
Task<Response<GuildMembers>> GuildEndpoints::GetGuildMembers(std::string guildId) {
    return _server.Call<GuildMembers>("get_guild_members", {{"guildId", guildId}});
}
Task<Response<GuildMembers>> GuildEndpoints::GetGuildApplications(std::string guildId) {
    return _server.Call<GuildMembers>("get_guild_join_requests", {{"guildId", guildId}});
}

Task<Response<GuildMembers>> GuildEndpoints::AcceptGuildApplication(std::string guildId, std::string userId) {
    return _server.Call<GuildMembers>("add_guild_member", {{"guildId", guildId}, {"userId", userId}});
}
Task<Response<>> GuildEndpoints::KickUser(std::string guildId, std::string userId) {
    return _server.Call("remove_guild_member", {{"guildId", guildId}, {"userId", userId}});
}
Task<Response<>> GuildEndpoints::PromoteUser(std::string guildId, std::string userId) {
    return _server.Call("promote_guild_member_to_leader", {{"guildId", guildId}, {"userId", userId}});
}
Task<Response<>> GuildEndpoints::DemoteUser(std::string guildId, std::string userId) {
    return _server.Call("demote_guild_member_to_member", {{"guildId", guildId}, {"userId", userId}});
}

Task<Response<GuildUpgradeTree>> GuildEndpoints::GetGuildUpgradeTree(std::string guildId) {
    return _server.Call<GuildUpgradeTree>("get_guild_upgrade_tree", {{"guildId", guildId}});
}
Task<Response<GuildUpgradeTree>> GuildEndpoints::UpdateGuildUpgrade(std::string guildId, std::string upgradeId,
                                                                    double maxProgress, int progressAmount) {
    return _server.Call<GuildUpgradeTree>("update_guild_upgrade", {{"guildId", guildId},
                                                                   {"upgradeId", upgradeId},
                                                                   {"progressAmount", progressAmount},
                                                                   {"maxLevel", 1},
                                                                   {"maxProgress", maxProgress}});
}
Task<Response<>> GuildEndpoints::RequestUpdateGuildPowerLevel(std::string guildId) {
    return _server.Call("update_guild_power_level", {{"guildId", guildId}, {"score", 0}});
}

Task<Response<GuildsBossInfo>> GuildsBossEndpoint::GetInfo() {
    return _info.Ask("get_guilds_boss_info", {{"leaderboardId", LeaderboardId::GuildsBoss}});
}
Task<Response<>> GuildsBossEndpoint::PushDamage(double damage, int eventId) {
    return _server.Call("add_guilds_boss_score",
                        {{"leaderboardId", LeaderboardId::GuildsBoss}, {"score", damage}, {"eventId", eventId}});
}
Task<Response<LeaderboardInfo>> GuildsBossEndpoint::GetLeaderboardInfo(std::string) {
    const Response<GuildsBossInfo> info = co_await GetInfo();
    co_return Response<LeaderboardInfo>{info.Code, {info.Data.leaderboardId, info.Data.rotationId}};
}

void InstallGuildEndpoints(Container& container) {
    container.Bind<GuildEndpoints>();
    container.Bind<GuildsBossEndpoint>();
}
