#pragma once
#include "app/config/ConfigReference.h"
#include "backend/guilds/GuildEndpoints.h"
#include "backend/guilds/GuildUpgrades.h"
#include "economy/conditions/FeatureUnlock.h"
#include "power/stats/UpgradeStats.h"
#include "social/ground/PlayerGuild.h"

class AnalyticsEventsSender;
class ICommandApplier;
class Preferences;
struct RemoteConfigEvents;
struct RemoteConfigRepository;

/// The player's guild, as far as it is known.
struct Guild {
    GuildProfile Profile;
    GuildMemberRole Role = GuildMemberRole::Member;  // the player's own
    std::vector<GuildMember> Members;                // empty until they were read
    bool IsLed() const { return Role == GuildMemberRole::Leader; }
};

/// News of the player's guild and of what it builds.
struct GuildEvents {
    Subject<std::vector<GuildMember>> UserGuildMembersFetched;
    Subject<ResponseCode> UserGuildProfileFetchedError;
    /// He has joined, or something about his guild is new.
    Subject<> UserGuildProfileFetched;
    /// He has none, or no longer.
    Subject<> UserGuildKicked;
    Subject<std::string> OnGuildUpgradeUpdated;  // by the player's own gift
    Subject<> OnGuildAllUpgradesUpdated;
};

/// When guilds open: assets/config/GuildsUnlockConfig.json.
struct GuildsUnlockConfig : BaseUnlockConfig {};

/// Knows the player's guild and keeps it fresh. What the guild has built also stands in the save: the ship has it from
/// the first frame on, with or without a server.
class GuildsService : public IGuildUpgradeValues, public IPlayerGuild {
public:
    GuildsService(GuildEndpoints& server, GuildEvents& events, ConnectionService& connection,
                  RemoteConfigRepository& configs, RemoteConfigEvents& configEvents, FeatureUnlockService& unlocks,
                  ConfigReference<GuildsUnlockConfig>& unlock, AnalyticsEventsSender& analytics, ICommandApplier& save,
                  Clock& clock);
    void Initialize();
    void Dispose();

    /// The world has guilds at all; they open for a player later.
    bool IsRemoteConfigEnabled() const override;
    bool IsFeatureUnlocked() const;
    std::string GetLockedConditionsDescription() const;

    const std::optional<Guild>& GetUserGuild() const { return _guild; }
    bool IsUserInGuild() const { return _guild.has_value(); }
    const GuildProfile* GetGuildProfile() const override { return _guild ? &_guild->Profile : nullptr; }
    std::string GetUserGuildName() const { return _guild ? _guild->Profile.guildName.ToText() : ""; }

    /// Null if he is none, or the members are not known yet.
    const GuildMember* FindMember(std::string_view userId) const;

    /// Asks now. The answer is in the guild already when this is done.
    Task<Response<UserGuilds>> UpdateUserGuildProfile();
    Task<Response<GuildMembers>> UpdateUserGuildMembers();
    /// Asks soon, however many wish for it: for the members, and before them for the guild itself.
    void UpdateUserGuild(bool shouldUpdateProfile);
    Task<Response<UserGuilds>> RequestUpdateGuildProfile(GuildChange change);
    /// No guild in the answer: its leader will decide. If another one has let him in meanwhile, it is that.
    Task<Response<UserGuilds>> JoinGuild(std::string guildId);
    Task<Response<>> LeaveGuild();
    /// He has founded it.
    void SaveUserGuild(const UserGuild& guild);

    /// Guilds that he has asked since he last joined one.
    const std::vector<std::string>& GetUserGuildApplications() const { return _applications; }

    const ::GuildUpgrades& GuildUpgrades() const { return _upgrades; }
    void UpdateGuildUpgrades(const GuildUpgradeTree& tree);
    std::optional<double> GetCurrentUpgradeValue(const std::string& upgradeId) const override;
    const Stream<>& OnGuildAllUpgradesUpdated() const override { return _events.OnGuildAllUpgradesUpdated; }

private:
    void SetupService();
    Task<> KeepFresh();
    void Settle(int question, const UserGuilds& answer);
    void Record(const UserGuild& guild);
    void Forget();
    Task<> ReadUpgrades();

    GuildEndpoints& _server;
    GuildEvents& _events;
    ConnectionService& _connection;
    RemoteConfigRepository& _configs;
    RemoteConfigEvents& _configEvents;
    FeatureUnlockService& _unlocks;
    ConfigReference<GuildsUnlockConfig>& _unlock;
    AnalyticsEventsSender& _analytics;
    ICommandApplier& _save;
    ::GuildUpgrades _upgrades;
    std::optional<Guild> _guild;
    std::vector<std::string> _applications;
    int _asked = 0, _settled = 0;  // questions about his guild; what is older than the last settled one is no news
    bool _wantsProfile = false, _wantsMembers = false;
    Subscriptions _subscriptions;
    Tasks _tasks;
};

/// The last line of the guild's chat that the player has seen.
class GuildChatRead {
public:
    explicit GuildChatRead(Preferences& preferences) : _preferences(preferences) {}
    /// Empty if he never looked.
    std::string GetLastChatMessageId() const;
    void SetLastChatMessageId(const std::string& id);

private:
    Preferences& _preferences;
};

/// One level of an upgrade: what it gives, in percent, and what it takes to get there.
struct GuildUpgradeRow {
    std::string id;
    int level = 0;
    double effectvalue = 0;
    int donationcount = 0;
    FIELDS(id, level, effectvalue, donationcount)
};
/// What must be complete before an upgrade opens.
struct GuildUnlockRow {
    std::string upgrade_id;
    std::vector<std::string> prev_upgrade_id;
    FIELDS(upgrade_id, prev_upgrade_id)
};
/// The tree, in the order of its rows. What the tables leave out is told in the log.
std::deque<GuildUpgrade> MakeGuildUpgrades(std::vector<GuildUpgradeRow> levels,
                                           const std::vector<GuildUnlockRow>& unlocks);
