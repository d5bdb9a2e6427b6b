#pragma once
#include "economy/conditions/ConditionReads.h"
#include "events/live/LiveEvent.h"
#include "store/lanes/RewardLane.h"

class AnalyticsEventsSender;
class BattlePassQuestService;
class IapPendingRewardService;
class PlayerWalletEvents;
class PlayerWalletService;

/// The pass of the season: a lane that points open. After its last level the same reward comes again and again, and
/// whoever can't wait buys the next level for gems. It lives with the game: seasons begin and end in the menu.
class BattlePass : public IBattlePassQuery {
public:
    static constexpr const char* Points = "BattlePoints";
    static constexpr int Order = 41;  // once the sale is open
    BattlePass(ICommandApplier& save, RemoteConfigRepository& configs, ITimeProvider& time, PlayerWalletService& wallet,
               PlayerWalletEvents& events, RewardGiverService& rewards, IapPendingRewardService& sale,
               AnalyticsEventsSender& analytics);
    void Initialize();

    // ---- the season
    bool IsFeatureUnlocked() const override;
    bool IsBattlePassActive() const override { return FindSeason().has_value(); }
    /// The one that runs now. The save knows it also before the calendar has come.
    std::optional<ScheduleEventConfig> FindSeason() const;
    double GetCurrentSeasonTimeLeft() const;
    bool HasRotation(int rotationId) const;
    LiveEventRecord GetRecord() const;
    /// A new one: points and paid columns of the last are gone.
    void Begin(const ScheduleEventConfig& season);
    /// What was paid while no season ran belongs to this one.
    void GoOn();
    void End();

    // ---- its levels, from 0 on
    /// Null between seasons: all below asks for one.
    RewardLane* GetLane() const { return _lane.get(); }
    bool IsPremium() const override;
    bool IsPremiumPlus() const override;
    /// The one on the way. After the last of the lane they go on without end.
    int GetCurrentLevel() const;
    /// Points that it takes, counted from the first level.
    double GetLevelBattlePointsCost(int level) const;
    double GetBattlePassProgress() const;

    double GetCurrentLevelGemCost() const {
        return GetLevelBattlePointsCost(GetCurrentLevel()) - GetBattlePassProgress();
    }
    /// False if there are not enough gems.
    bool BuyCurrentLevel();

    // ---- its rewards
    const RewardLaneLevel& GetRepeatLevel() const { return _repeat; }
    /// Earned and not taken.
    int CountRepeatRewards() const;
    int CountUnclaimed() const { return _lane ? _lane->CountUnclaimed() + CountRepeatRewards() : 0; }
    /// Gives everything that waits.
    std::vector<RewardHandler> ClaimReward();

private:
    void Load();
    void Save();
    void Report() const;
    int CountRepeatsTaken() const;
    ICommandApplier& _save;
    RemoteConfigRepository& _configs;
    ITimeProvider& _time;
    PlayerWalletService& _wallet;
    PlayerWalletEvents& _events;
    RewardGiverService& _rewards;
    IapPendingRewardService& _sale;
    AnalyticsEventsSender& _analytics;
    std::unique_ptr<RewardLane> _lane, _closed;  // a window that leaves with its season still shows the second
    RewardLaneLevel _repeat;                     // its cost is the points between two
    Subscription _changed, _earned;
};

/// Its seasons, as the menu sees them. What was reached and not taken comes by letter; repeated rewards do not.
class BattlePassService : public LiveEvent {
public:
    BattlePassService(LiveEventGround& ground, BattlePass& pass, BattlePassQuestService& quests);
    bool HasNews() const override;

protected:
    bool HasRotation(int rotationId) const override { return _pass.HasRotation(rotationId); }
    LiveEventRecord GetRecord() const override { return _pass.GetRecord(); }
    bool IsKept() const override { return _pass.IsFeatureUnlocked(); }
    void Begin(const ScheduleEventConfig& season) override { _pass.Begin(season); }
    void GoOn(const ScheduleEventConfig& season) override;
    std::vector<RewardData> TakeRewardsLeft() override { return _pass.GetLane()->ClaimAll(); }
    void Reset() override { _pass.End(); }

private:
    BattlePass& _pass;
    BattlePassQuestService& _quests;
};
