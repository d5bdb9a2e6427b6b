#pragma once
#include "server/Accounts.h"

namespace Server {
enum MemberRole { Leads = 0, Serves = 2 };

/// A player or a pilot, as a member of his guild.
struct Member {
    std::string userId;
    int role = Serves;
    int64_t since = 0;
    std::optional<Pilot> pilot;
    const Account* account = nullptr;
    double Power() const { return pilot ? pilot->power : account->profile.powerLevel; }
};

/// A guild as it is at one moment: those of the world, and those that players have founded.
struct Guild {
    static constexpr int MostMembers = 30;
    std::string id, name, avatarId;
    bool open = false;
    double giftsADay = 1.8, bossDays = 0.8;  // of its pilots
    std::string likes;                       // what these speak of most: an occasion of ServerConfig_Talk
    std::vector<Member> members;             // the longest-serving first
    bool IsFull() const { return members.size() >= MostMembers; }
    double Power() const;
    const Member* Find(std::string_view userId) const;
};
std::vector<Guild> AllGuilds(const ServerCall& call, int64_t at);
/// Refused if there is none.
Guild FindGuild(const ServerCall& call, std::string_view id, std::optional<int64_t> at = {});
/// What is kept of it; made anew if nothing was.
GuildSave& KeepGuild(ServerCall& call, const Guild& guild);

/// Null without one.
GuildSave* GuildOf(ServerSave& save, std::string_view userId);
std::string GuildNameOf(const ServerCall& call, const std::string& userId);
/// The caller's guild, if this is it; else refused. Some things only leaders may do.
Guild OwnGuild(const ServerCall& call, std::string_view id, bool asLeader = false);

/// Whoever has asked, come, given or gone since the last call.
void TendGuilds(ServerCall& call);
/// How far the upgrades of a guild are when its first player comes.
OrderedMap<std::string, double> FirstUpgrades(const ServerCall& call, const Guild& guild);
/// How often a pilot has given in that time.
int GiftsOfPilot(const Pilots& pilots, const Guild& guild, const Pilot& pilot, int64_t from, int64_t until);
/// What its pilots have given to them meanwhile.
void GrowUpgrades(const ServerCall& call, GuildSave& kept, int64_t from);

struct GuildProfile {
    std::string guildId, guildName, avatarId;
    bool open = false;
    int membersCount = 0, maxMembers = Guild::MostMembers;
    double powerLevel = 0;
    FIELDS(guildId, guildName, avatarId, open, membersCount, maxMembers, powerLevel)
};
GuildProfile ProfileOf(const Guild& guild);
/// The answer to everything that may change the caller's guild.
std::string MineOf(ServerCall& call);

/// A line of a board of guilds, as it is sent.
struct GuildRow {
    double score = 0, rank = 0;
    int64_t updateTime = 0;
    Server::GuildProfile GuildProfile;
    FIELDS(score, rank, updateTime, GuildProfile)
};
struct GuildRows {
    std::vector<GuildRow> leaderboardRecords;
    FIELDS(leaderboardRecords)
};
/// All guilds of that moment, in order.
GuildRows RankGuilds(const ServerCall& call, int64_t at, const std::function<double(const Guild& guild)>& score);

struct WhichGuild {
    std::string guildId;
    FIELDS(guildId)
};
}  // namespace Server
