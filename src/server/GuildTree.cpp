#include "engine/core/Sheet.h"
#include "server/Boards.h"
#include "server/Talk.h"

namespace Server {
namespace {
constexpr int GiftProgress = 100, GiftsADay = 20;
constexpr double LeastStart = 0.05, StartRange = 0.35;  // of the whole tree
constexpr int MostPilotGifts = 4;                       // a day

struct Upgrade {
    std::string id;
    double need = 0;
    std::vector<std::string> before;  // what must be done first
};
struct LevelRow {
    std::string id;
    int level = 0;
    double effectvalue = 0, donationcount = 0;
    FIELDS(id, level, effectvalue, donationcount)
};
struct UnlockRow {
    std::string upgrade_id;
    std::vector<std::string> prev_upgrade_id;
    FIELDS(upgrade_id, prev_upgrade_id)
};
const std::vector<Upgrade>& Upgrades() {
    static const std::vector<Upgrade> all = [] {
        std::vector<Upgrade> upgrades;
        for (const LevelRow& row : LoadRows<LevelRow>("GuildUpgradesConfig_Upgrades"))
            if (row.level == 1) upgrades.push_back({row.id, row.donationcount, {}});
        for (UnlockRow& row : LoadRows<UnlockRow>("GuildUpgradesConfig_UnlockData"))
            for (Upgrade& upgrade : upgrades)
                if (upgrade.id == row.upgrade_id) upgrade.before = row.prev_upgrade_id;
        return upgrades;
    }();
    return all;
}

using Progress = OrderedMap<std::string, double>;
const Upgrade& Find(std::string_view id) {
    for (const Upgrade& upgrade : Upgrades())
        if (upgrade.id == id) return upgrade;
    throw Refusal{ServerCode::NotFound};
}
bool IsDone(const Progress& progress, const Upgrade& upgrade) { return progress.Get(upgrade.id) >= upgrade.need; }
bool IsOpen(const Progress& progress, const Upgrade& upgrade) {
    for (const std::string& before : upgrade.before)
        if (!IsDone(progress, Find(before))) return false;
    return true;
}
/// The cheapest open upgrade comes first.
void Give(Progress& progress, double amount) {
    while (amount > 0) {
        const Upgrade* next = nullptr;
        for (const Upgrade& upgrade : Upgrades())
            if (!IsDone(progress, upgrade) && IsOpen(progress, upgrade) && (!next || upgrade.need < next->need))
                next = &upgrade;
        if (!next) return;
        double& reached = progress[next->id];
        const double given = std::min(amount, next->need - reached);
        reached += given;
        amount -= given;
    }
}

struct Tree {
    struct State {
        double progress = 0;
        int level = 0;
        FIELDS(progress, level)
    };
    struct Donations {
        int userDonationsCount = 0, userDonationsMax = GiftsADay;
        int64_t donationLimitResetMs = 0;
        FIELDS(userDonationsCount, userDonationsMax, donationLimitResetMs)
    };
    OrderedMap<std::string, State> upgrades;
    Donations userDonations;
    FIELDS(upgrades, userDonations)
};

/// The caller's, of today and of this season.
GiftsSave& GiftsOf(ServerCall& call) {
    GiftsSave& gifts = call.caller.gifts;
    const int season = ScheduledRun("BattlePass", call.now).id, day = SteadyRun(1, call.now).id;
    if (gifts.season != season) gifts = {season, 0, 0, 0};
    if (gifts.day != day) gifts.day = day, gifts.today = 0;
    return gifts;
}

std::string TreeOf(ServerCall& call, const GuildSave& kept) {
    Tree tree;
    for (const Upgrade& upgrade : Upgrades()) {
        const bool isDone = IsDone(kept.upgrades, upgrade);
        tree.upgrades[upgrade.id] = {isDone ? 0 : kept.upgrades.Get(upgrade.id), isDone};
    }
    tree.userDonations.userDonationsCount = GiftsOf(call).today;
    tree.userDonations.donationLimitResetMs = SteadyRun(1, call.now).end * 1000 - call.nowMs;
    return ToJson(tree);
}

std::string GetTree(ServerCall& call) {
    return TreeOf(call, KeepGuild(call, OwnGuild(call, call.Read<WhichGuild>().guildId)));
}

struct Gift {
    std::string guildId, upgradeId;
    int progressAmount = 0, maxLevel = 1;
    double maxProgress = 0;
    FIELDS(guildId, upgradeId, progressAmount, maxLevel, maxProgress)
};
std::string AddGift(ServerCall& call) {
    const auto gift = call.Read<Gift>();  // its numbers are the caller's; those of the table count
    GuildSave& kept = KeepGuild(call, OwnGuild(call, gift.guildId));
    const Upgrade& upgrade = Find(gift.upgradeId);
    if (IsDone(kept.upgrades, upgrade)) throw Refusal{ServerCode::UpgradeAlreadyMaxed, TreeOf(call, kept)};
    if (!IsOpen(kept.upgrades, upgrade)) throw Refusal{ServerCode::Forbidden};
    GiftsSave& gifts = GiftsOf(call);
    if (gifts.today >= GiftsADay) throw Refusal{ServerCode::MaxDonationsReached};
    gifts.today++;
    gifts.inSeason++;
    double& reached = kept.upgrades[upgrade.id];
    reached = std::min(reached + GiftProgress, upgrade.need);
    if (IsDone(kept.upgrades, upgrade)) Celebrate(call, FindGuild(call, kept.id), kept, upgrade.id);
    return TreeOf(call, kept);
}

std::string GetTreeBoard(ServerCall& call) {
    call.Read<WhichBoard>();
    const GuildSave* kept = GuildOf(call.save, call.caller.profile.userId);
    if (!kept) throw Refusal{ServerCode::Forbidden};
    const Guild guild = FindGuild(call, kept->id);
    const EventRun season = ScheduledRun("BattlePass", call.now), day = SteadyRun(1, call.now);
    BoardRows board;
    for (const Member& member : guild.members) {
        BoardRow& row = board.leaderboardRecords.emplace_back(RowOf(call, member));
        if (member.pilot) {
            const auto since = [&](int64_t from) {
                return GiftProgress * GiftsOfPilot(call.pilots, guild, *member.pilot, from, call.now);
            };
            row.score = since(season.start);
            row.subscores = {double(since(day.start))};
        } else {
            const GiftsSave& gifts = member.account->gifts;
            row.score = gifts.season == season.id ? gifts.inSeason * GiftProgress : 0;
            row.subscores = {double(gifts.season == season.id && gifts.day == day.id ? gifts.today * GiftProgress : 0)};
        }
    }
    Rank(board.leaderboardRecords);
    return ToJson(board);
}
}  // namespace

int GiftsOfPilot(const Pilots& pilots, const Guild& guild, const Pilot& pilot, int64_t from, int64_t until) {
    int gifts = 0;
    from = std::max(from, pilot.first);
    for (int64_t day = from / Day; day <= until / Day; day++) {
        const auto share = [&](int n) { return pilots.Share(Pilots::Trait::Gift, pilot.id, day * 8 + n); };
        const int today = std::min(MostPilotGifts, int(share(0) * (2 * guild.giftsADay + 1)));
        for (int i = 1; i <= today; i++) {
            const int64_t when = day * Day + int64_t(share(i) * Day);
            gifts += when > from && when <= until;
        }
    }
    return gifts;
}

OrderedMap<std::string, double> FirstUpgrades(const ServerCall& call, const Guild& guild) {
    double whole = 0;
    for (const Upgrade& upgrade : Upgrades()) whole += upgrade.need;
    Progress progress;
    const double share = call.pilots.Share(Pilots::Trait::Guild, {}, ParseInt(guild.id.substr(1)).value_or(0));
    Give(progress, std::round(whole * (LeastStart + StartRange * share) / GiftProgress) * GiftProgress);
    return progress;
}

void GrowUpgrades(const ServerCall& call, GuildSave& kept, int64_t from) {
    constexpr int64_t Step = 2 * Day;  // members come and go
    for (int64_t until = std::min(from + Step, call.now); from < call.now; until = std::min(from + Step, call.now)) {
        int gifts = 0;
        const Guild guild = FindGuild(call, kept.id, until);
        for (const Member& member : guild.members)
            if (member.pilot)
                gifts += GiftsOfPilot(call.pilots, guild, *member.pilot, std::max(from, member.since), until);
        const Progress before = kept.upgrades;
        Give(kept.upgrades, gifts * GiftProgress);
        for (const Upgrade& upgrade : Upgrades())
            if (until == call.now && IsDone(kept.upgrades, upgrade) && !IsDone(before, upgrade))
                Celebrate(call, guild, kept, upgrade.id);
        from = until;
    }
}

Procedures TreeProcedures() {
    static constexpr Procedure all[]{
        {"get_guild_upgrade_tree", GetTree},
        {"update_guild_upgrade", AddGift},
        {"get_guild_upgrade_tree_leaderboard", GetTreeBoard},
    };
    return all;
}
}  // namespace Server
