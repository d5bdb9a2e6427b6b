#pragma once
#include "backend/guilds/GuildRecords.h"
#include "combat/bosses/Boss.h"
#include "economy/rewards/Milestones.h"
#include "engine/core/Task.h"
#include "modes/hub/Adventure.h"
#include "persistence/records/Social.h"
#include "persistence/SaveCommands.h"
#include "ui/popups/PopupParameters.h"

struct AdventureGround;
class ConnectionService;
class GameSceneHelper;
class GuildsBossEndpoint;
class GuildsService;
class LeaderboardRepository;

/// What a fight has brought.
struct GuildsBossFightResult : PopupParameters {
    double DamagePerSession = 0, DamageDaily = 0;
    std::string Refusal;  // why it does not count, and the ticket is safe; empty: it does
};

/// The boss that a guild hurts together, anew every day. It cannot be killed: all damage of a day counts, on the boards
/// and for the player's own line of rewards.
class GuildsBossFightMenuService : public IAdventure {
public:
    static constexpr ResourceType Ticket = ResourceType::GuildBossFightTicket;
    GuildsBossFightMenuService(AdventureGround& ground, GuildsService& guilds, GuildsBossEndpoint& server,
                               ConnectionService& connection, LeaderboardRepository& results, GameSceneHelper& scenes);
    void Initialize();

    PopupName GetMenu() const override { return PopupName::GuildsBossFightMenu; }
    PopupName GetPlace() const override { return PopupName::GuildLobby; }
    std::string_view GetScene() const override;
    HudKey GetTab() const override { return HudKey::Home; }
    /// For whoever has a guild.
    bool IsUnlocked() const override;
    std::string GetUnlockConfigDescription() const override;
    std::string GetProgressText() const override;
    bool HasNews() const override;

    /// The server's day. Null until it is known, and once it is over.
    const GuildsBossInfo* GetDay() const;
    Task<> AskForDay();
    double GetDailyDamage() const { return Progress().DailyDamageApplied; }
    /// With a new day, also while somebody looks.
    Subject<> OnDayChanged;

    std::unique_ptr<MilestoneLine> GetMilestoneLine() const;
    /// All that is reached and not claimed yet.
    std::vector<RewardHandler> ClaimRewards();

    const std::string& GetBossId() const { return _bossId; }
    BossData GetBoss() const;
    /// Counts only if the server says so; then damage, boss and ticket reach the disk together. `before`: the damage of
    /// the day when the fight began.
    Task<std::shared_ptr<PopupParameters>> End(const Boss& boss, double before);

private:
    const GuildBossSave& Progress() const { return _save.Get<GuildsSave>().GuildBoss; }
    void Open();
    void BeginDay();
    int GetCurrentBossLevel(double damageApplied) const;
    AdventureGround& _ground;
    ICommandApplier& _save;
    GuildsService& _guilds;
    GuildsBossEndpoint& _server;
    ConnectionService& _connection;
    LeaderboardRepository& _results;
    GameSceneHelper& _scenes;
    std::string _bossId;
    std::vector<BossStage> _levels;
    std::vector<MilestoneLineReward> _targets;
    double _minDamage = 0;
    std::optional<GuildsBossInfo> _day;
    Subscription _begun;
};
