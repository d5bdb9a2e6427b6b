#include "server/Channels.h"
#include "server/Letters.h"
#include "server/Talk.h"
#include "ui/texts/Notation.h"

namespace Server {
namespace {
constexpr size_t MostSeekers = 15;                     // so many pilots come to a founded guild, or wait for an answer
constexpr double FirstAnswer = 30, AnswerRange = 570;  // seconds until a leader decides

struct Members {
    struct Entry {
        int memberRole = Serves;
        User userProfile;
        FIELDS(memberRole, userProfile)
    };
    std::vector<Entry> guildMembers;
    FIELDS(guildMembers)
};
std::string MembersOf(const ServerCall& call, const std::vector<Member>& members) {
    Members answer;
    for (const Member& member : members) {
        Profile profile = member.account ? member.account->profile : call.pilots.ProfileOf(*member.pilot);
        if (member.pilot) profile.clientVersion = call.caller.profile.clientVersion;
        answer.guildMembers.push_back({member.role, UserOf(profile, call.now)});
    }
    return ToJson(answer);
}

std::optional<Member> FindPerson(const ServerCall& call, const std::string& userId) {
    Member member{userId, Serves, call.now, {}, call.save.Find(userId)};
    if (const auto id = PilotId::FromText(userId)) member.pilot = call.pilots.Find(*id, call.now);
    if (!member.account && !member.pilot) return {};
    return member;
}

void Join(const ServerCall& call, GuildSave& guild, const Member& member, int64_t when, Said how) {
    // whoever is in has no other wishes
    for (GuildSave& other : call.save.guilds)
        std::erase_if(other.requests, [&](const MemberSave& request) { return request.userId == member.userId; });
    guild.members.push_back({member.userId, member.role, when});
    Say(call, guild, when, member, how);
    if (member.account) Greet(call, FindGuild(call, guild.id), guild, member.account->profile.displayName);
}

std::string ApplyGuildMember(ServerCall& call) {
    const Guild guild = FindGuild(call, call.Read<WhichGuild>().guildId);
    const std::string& userId = call.caller.profile.userId;
    if (GuildOf(call.save, userId)) throw Refusal{ServerCode::UserAlreadyInGuild};
    if (guild.IsFull()) throw Refusal{ServerCode::GuildIsFull};
    GuildSave& kept = KeepGuild(call, guild);
    if (guild.open) {
        Join(call, kept, *FindPerson(call, userId), call.now, Said::Joined);
    } else {
        std::erase_if(kept.requests, [&](const MemberSave& request) { return request.userId == userId; });
        kept.requests.push_back({userId, Serves, call.now});
    }
    return MineOf(call);
}

int Leaders(const Guild& guild) {
    return int(std::count_if(guild.members.begin(), guild.members.end(), [](auto& m) { return m.role == Leads; }));
}

std::string LeaveGuild(ServerCall& call) {
    const Guild guild = OwnGuild(call, call.Read<WhichGuild>().guildId);
    const Member& own = *guild.Find(call.caller.profile.userId);
    if (own.role == Leads && Leaders(guild) == 1 && guild.members.size() > 1)
        throw Refusal{ServerCode::LeaderMustSetAnotherLeader};
    GuildSave& kept = KeepGuild(call, guild);
    std::erase_if(kept.members, [&](const MemberSave& member) { return member.userId == own.userId; });
    Say(call, kept, call.now, own, Said::Left);
    if (guild.members.size() == 1)
        std::erase_if(call.save.guilds, [&](const GuildSave& g) { return g.id == guild.id; });
    return "null";
}

std::string GetGuildMembers(ServerCall& call) {
    return MembersOf(call, FindGuild(call, call.Read<WhichGuild>().guildId).members);
}

std::string GetGuildJoinRequests(ServerCall& call) {
    const Guild guild = OwnGuild(call, call.Read<WhichGuild>().guildId, true);
    std::vector<Member> asking;
    for (const MemberSave& request : KeepGuild(call, guild).requests)
        if (const auto person = FindPerson(call, request.userId)) asking.push_back(*person);
    return MembersOf(call, asking);
}

struct WhichMember {
    std::string guildId, userId;
    FIELDS(guildId, userId)
};
std::string AddGuildMember(ServerCall& call) {
    const auto wish = call.Read<WhichMember>();
    const Guild guild = OwnGuild(call, wish.guildId, true);
    GuildSave& kept = KeepGuild(call, guild);
    const auto isIt = [&](const MemberSave& request) { return request.userId == wish.userId; };
    if (GuildOf(call.save, wish.userId)) throw Refusal{ServerCode::UserAlreadyInGuild};
    if (std::none_of(kept.requests.begin(), kept.requests.end(), isIt)) throw Refusal{ServerCode::NotFound};
    if (guild.IsFull()) throw Refusal{ServerCode::GuildIsFull};
    Join(call, kept, *FindPerson(call, wish.userId), call.now, Said::Accepted);
    return MembersOf(call, FindGuild(call, guild.id).members);
}

std::string RemoveGuildMember(ServerCall& call) {
    const auto wish = call.Read<WhichMember>();
    const Guild guild = OwnGuild(call, wish.guildId, true);
    if (wish.userId == call.caller.profile.userId) throw Refusal{ServerCode::Forbidden};  // leaving is another thing
    GuildSave& kept = KeepGuild(call, guild);
    const auto isIt = [&](const MemberSave& member) { return member.userId == wish.userId; };
    if (const Member* member = guild.Find(wish.userId)) {
        std::erase_if(kept.members, isIt);
        Say(call, kept, call.now, *member, Said::Removed);
    } else if (std::erase_if(kept.requests, isIt) == 0) {
        throw Refusal{ServerCode::NotFound};
    }
    return "null";
}

template <int role>
std::string SetRole(ServerCall& call) {
    const auto wish = call.Read<WhichMember>();
    const Guild guild = OwnGuild(call, wish.guildId, true);
    const Member* member = guild.Find(wish.userId);
    if (!member) throw Refusal{ServerCode::NotFound};
    if (member->role == role) return "null";
    if (role == Serves && Leaders(guild) == 1) throw Refusal{ServerCode::LeaderMustSetAnotherLeader};
    GuildSave& kept = KeepGuild(call, guild);
    for (MemberSave& saved : kept.members)
        if (saved.userId == wish.userId) saved.role = role;
    Say(call, kept, call.now, *member, role == Leads ? Said::LeadsNow : Said::LeadsNoMore);
    return "null";
}

// ---- what happens by itself

/// A leader of the world's guilds takes whoever has half the power of a middling member.
void AnswerRequests(ServerCall& call, GuildSave& kept) {
    for (const MemberSave& request : std::vector(kept.requests)) {
        const double patience = FirstAnswer + AnswerRange * call.pilots.Share(Pilots::Trait::Guild, {}, request.since);
        if (call.now < request.since + int64_t(patience)) continue;
        std::erase_if(kept.requests, [&](const MemberSave& other) { return other.userId == request.userId; });
        Guild guild = FindGuild(call, kept.id);
        const auto person = FindPerson(call, request.userId);
        if (!person || GuildOf(call.save, request.userId)) continue;
        SortBy(guild.members, [](const Member& member) { return member.Power(); });
        const double least = guild.members[guild.members.size() / 2].Power() / 2;
        const bool isTaken = !guild.IsFull() && person->Power() >= least;
        if (isTaken) Join(call, kept, *person, call.now, Said::Accepted);
        if (Account* account = call.save.Find(request.userId))
            SendLetter(*account,
                       isTaken          ? "GUILD_ACCEPTED"
                       : guild.IsFull() ? "GUILD_FULL"
                                        : "GUILD_POWER",
                       call.now, {guild.name, NotationHelper::ToNotationCeiling(least)});
    }
}

/// One to three pilots without a guild want to join a founded one each day.
void BringSeekers(ServerCall& call, GuildSave& kept, int64_t from) {
    double power = 0;
    for (const MemberSave& member : kept.members)
        if (const Account* account = call.save.Find(member.userId))
            power = std::max(power, account->profile.powerLevel);
    const auto share = [&](int64_t n) { return call.pilots.Share(Pilots::Trait::Guild, {}, n); };
    from = std::max(from, call.now - int64_t(MostSeekers) * Day);  // by then there are enough
    for (int64_t day = from / Day; day <= call.now / Day; day++)
        for (int i = 0; i < 1 + int(share(day * 16) * 3); i++) {
            const int64_t when = day * Day + int64_t(share(day * 16 + 1 + i) * Day);
            if (when <= from || when > call.now) continue;
            if ((kept.open ? kept.members : kept.requests).size() >= MostSeekers) return;
            std::vector<Pilot> seekers = call.pilots.All(when);
            std::erase_if(seekers, [&](const Pilot& pilot) {
                const auto isIt = [&](const MemberSave& request) { return request.userId == pilot.id.ToText(); };
                return pilot.power < power / 4 || pilot.power > power * 2 || pilot.last <= call.now ||
                       !GuildNameOf(call, pilot.id.ToText()).empty() ||
                       std::any_of(kept.requests.begin(), kept.requests.end(), isIt);
            });
            if (seekers.empty()) continue;
            const Pilot& pilot = seekers[size_t(share(day * 16 + 8 + i) * double(seekers.size()))];
            const Member member{pilot.id.ToText(), Serves, when, pilot, nullptr};
            if (kept.open)
                Join(call, kept, member, when, Said::Joined);
            else
                kept.requests.push_back({member.userId, Serves, when});
        }
}

/// Pilots whose life has ended say goodbye; somebody always leads.
void LetGo(ServerCall& call, GuildSave& kept) {
    const auto isGone = [&](const MemberSave& member) {
        const auto id = PilotId::FromText(member.userId);
        return id && call.pilots.Find(*id, call.now).last <= call.now;
    };
    for (const MemberSave& member : kept.members)
        if (isGone(member)) Say(call, kept, call.now, *FindPerson(call, member.userId), Said::Left);
    std::erase_if(kept.members, isGone);
    std::erase_if(kept.requests, isGone);
    const auto leads = [](const MemberSave& member) { return member.role == Leads; };
    if (kept.members.empty() || std::any_of(kept.members.begin(), kept.members.end(), leads)) return;
    kept.members.front().role = Leads;
    Say(call, kept, call.now, *FindPerson(call, kept.members.front().userId), Said::LeadsNow);
}
}  // namespace

void TendGuilds(ServerCall& call) {
    for (GuildSave& kept : call.save.guilds) {
        const int64_t from = std::min(kept.tended, call.now);    // the clock may have gone back
        const int64_t pause = kept.requests.empty() ? 300 : 30;  // not each call has to write
        if (kept.tended <= call.now && call.now - from < pause) continue;
        kept.tended = call.now;
        if (kept.isFounded)
            LetGo(call, kept), BringSeekers(call, kept, from);
        else
            AnswerRequests(call, kept);
        GrowUpgrades(call, kept, from);
        SayWhatIsDue(call, kept);
    }
    std::erase_if(call.save.guilds, [](const GuildSave& kept) { return kept.isFounded && kept.members.empty(); });
}

Procedures MemberProcedures() {
    static constexpr Procedure all[]{
        {"apply_guild_member", ApplyGuildMember},
        {"leave_guild", LeaveGuild},
        {"get_guild_members", GetGuildMembers},
        {"get_guild_join_requests", GetGuildJoinRequests},
        {"add_guild_member", AddGuildMember},
        {"remove_guild_member", RemoveGuildMember},
        {"promote_guild_member_to_leader", SetRole<Leads>},
        {"demote_guild_member_to_member", SetRole<Serves>},
    };
    return all;
}
}  // namespace Server
