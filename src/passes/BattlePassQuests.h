#pragma once
#include "economy/conditions/FeatureUnlock.h"
#include "economy/quests/Quests.h"
#include "economy/rewards/Milestones.h"
#include "engine/core/Random.h"

class BattlePass;
struct AdsEvents;
class ITimeProvider;
struct QuestMilestoneStateSave;
struct ScheduleEventConfig;

/// Who may collect it: everybody, or whoever has bought that column of the pass.
ENUM(BattlePassQuestType, Free = 0, Premium = 1, PremiumPlus = 2)
ENUM(QuestPeriod, Daily = 0, Weekly = 1)

class BattlePassQuestConfigSource : public IQuestConfigSource {
public:
    BattlePassQuestConfigSource();
    const std::vector<QuestConfig>& GetAllQuestConfigs() const override { return _quests; }
    /// For one that the table has lost, an easy one.
    const QuestConfig* GetQuestConfig(const std::string& configId) const override;
    /// What must be open before it can be done; null if that is nothing.
    const BaseUnlockConfig* GetGate(const std::string& configId) const;

private:
    std::vector<QuestConfig> _quests;
    OrderedMap<std::string, std::string> _gateOf;
    OrderedMap<std::string, BaseUnlockConfig> _gates;
};

/// How many are drawn: assets/config/BattlePassQuestGroupGeneratorConfigDaily.json, and …Weekly.json.
struct BattlePassQuestGroupGeneratorConfig {
    OrderedMap<BattlePassQuestType, int> QuestTypeToCount;
    FIELDS(QuestTypeToCount)
};

/// What the quests of a day and of a week add up to. What waits there when its time is over is lost.
class QuestMilestoneRewardsService {
public:
    QuestMilestoneRewardsService(ICommandApplier& save, RewardGiverService& rewards) : _save(save), _rewards(rewards) {}
    void Initialize();
    /// Until its time is over: then there is another one.
    MilestoneLine& GetMilestoneLine(QuestPeriod period) const { return *_lines[size_t(period)]; }
    void AddProgress(QuestPeriod period, double points);
    /// Gives all that waits there.
    std::vector<RewardHandler> ClaimAllRewards(QuestPeriod period);
    /// It begins anew.
    void CleanMilestoneRewards(QuestPeriod period);

private:
    void Load(QuestPeriod period, const QuestMilestoneStateSave& saved);
    void Save(QuestPeriod period);
    ICommandApplier& _save;
    RewardGiverService& _rewards;
    std::unique_ptr<MilestoneLine> _lines[2];
};

/// What brings the pass its points, anywhere in the game: new things to do each day and each week of the season. They
/// count in fights as well, so this lives with the game.
class BattlePassQuestService {
public:
    BattlePassQuestService(BattlePass& pass, BattlePassQuestConfigSource& configs, QuestMilestoneRewardsService& lines,
                           QuestCountersEvents& counters, QuestRepository& repository, TaskFactory& tasks,
                           RewardGiverService& rewards, FeatureUnlockService& unlocks, AdsEvents& films,
                           ICommandApplier& save, ITimeProvider& time, ITimerService& timers);
    void Dispose();
    /// Those of today and of this week, with all that was done. It comes by itself with each new day.
    void Renew();
    /// Also for windows that are open then.
    Subject<> OnRenewed;

    /// Null while no season runs.
    const QuestGroup* GetQuests(QuestPeriod period) const { return _groups[size_t(period)].get(); }
    double GetSecondsLeft(QuestPeriod period) const;
    /// The placement of its films.
    static const char* GetFilm(QuestPeriod period);
    /// Its column is bought.
    bool IsQuestAvailable(const Quest& quest) const;
    bool CanCollectQuest(const Quest& quest) const;
    /// A quest, or what stands at a milestone.
    bool CanCollectAny(QuestPeriod period) const;
    bool CanCollectAny() const { return CanCollectAny(QuestPeriod::Daily) || CanCollectAny(QuestPeriod::Weekly); }
    /// Its points count for the pass, and for the milestones. Empty unless it is done and waits.
    std::vector<RewardHandler> Collect(Quest& quest);

private:
    void Load(QuestPeriod period, const ScheduleEventConfig& season);
    void Clean(QuestPeriod period);
    std::vector<const QuestConfig*> Draw(QuestPeriod period);
    bool IsPossible(const QuestConfig& quest) const;
    void CountFilm(const std::string& placement);
    void WakeTomorrow();
    BattlePass& _pass;
    BattlePassQuestConfigSource& _configs;
    QuestMilestoneRewardsService& _lines;
    QuestCountersEvents& _counters;
    QuestRepository& _repository;
    TaskFactory& _tasks;
    RewardGiverService& _rewards;
    FeatureUnlockService& _unlocks;
    AdsEvents& _films;
    ICommandApplier& _save;
    ITimeProvider& _time;
    ITimerService& _timers;
    Random _random;  // its own: new quests change no other luck
    Subscriptions _counting, _waking;
    std::unique_ptr<QuestGroup> _groups[2];
};
