#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/ConditionReads.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/rewards/Rewards.h"
#include "engine/core/Task.h"

class AnalyticsEventsSender;
class Clock;
class ILoadingBlocker;
class ITimeProvider;
class ITimerService;
class PopupService;

ENUM(DailyRewardStatus, Locked = 0, Available = 1, Claimed = 2)

/// What each day gives, and what comes in its place from the second round on, or for whoever has it already.
struct DailyRewardsConfig {
    std::vector<RewardData> Days;
    std::vector<ReplacementRewardData> Replacements;
    void Load();
};
struct DailyRewardUnlockConfig : BaseUnlockConfig {};

/// One reward for each day of the player's own calendar, in a fixed order. A missed day is not lost: the next claim
/// goes on. After the last day all begins anew. Days are numbered from 1.
class DailyRewardQuery : public IDailyRewardQuery {
public:
    DailyRewardQuery(ICommandApplier& save, Clock& clock, ConfigReference<DailyRewardsConfig>& config,
                     RewardGiverService& rewards)
        : _save(save), _clock(clock), _config(config), _rewards(rewards) {}
    int GetDaysCount() const { return int(_config->Days.size()); }
    /// The next one to be claimed, today or later.
    int GetCurrentRewardNumber() const;
    bool IsRewardClaimed(int day) const { return day < GetCurrentRewardNumber(); }
    DailyRewardStatus GetRewardStatus(int day) const;
    RewardData GetRewardData(int day) const;
    bool CanClaimAnyReward() const override;
    bool IsLocalNotificationRequired() const override;
    long GetTimeUntilNextReward() const override;
    /// The player's midnight before this moment; both in Unix seconds.
    int64_t MidnightBefore(int64_t utcSeconds) const;
    int64_t NextMidnight() const;

private:
    ICommandApplier& _save;
    Clock& _clock;
    ConfigReference<DailyRewardsConfig>& _config;
    RewardGiverService& _rewards;
};

class DailyRewardEvents {
public:
    Subject<int> OnRewardClaimed;  // the day
    Subject<> OnDayChanged, OnCycleCompleted;
};

/// Lives with a menu.
class DailyRewardService {
public:
    static constexpr const char* DailyRewardTimerId = "DailyRewardTimer";
    DailyRewardService(DailyRewardQuery& query, DailyRewardEvents& events, ICommandApplier& save,
                       FeatureUnlockService& unlocks, ConfigReference<DailyRewardUnlockConfig>& gate,
                       ITimeProvider& time, ITimerService& timers, RewardGiverService& rewards, PopupService& popups,
                       ILoadingBlocker& blocker, AnalyticsEventsSender& analytics)
        : _query(query),
          _events(events),
          _save(save),
          _unlocks(unlocks),
          _gate(gate),
          _time(time),
          _timers(timers),
          _rewards(rewards),
          _popups(popups),
          _blocker(blocker),
          _analytics(analytics) {}
    void Initialize();
    void Dispose() { _days.Dispose(); }
    /// Whoever has begun a round may always go on.
    bool IsUnlocked() const;
    /// Only with the server's word that today is today: clocks can be set.
    void ClaimReward(int day);
    /// Notes it as claimed today; whoever calls it has given what it brings.
    void Book(int day);

private:
    Task<> Claim(int day);
    void FollowDay();
    DailyRewardQuery& _query;
    DailyRewardEvents& _events;
    ICommandApplier& _save;
    FeatureUnlockService& _unlocks;
    ConfigReference<DailyRewardUnlockConfig>& _gate;
    ITimeProvider& _time;
    ITimerService& _timers;
    RewardGiverService& _rewards;
    PopupService& _popups;
    ILoadingBlocker& _blocker;
    AnalyticsEventsSender& _analytics;
    Subscriptions _days;
    Tasks _tasks;
};
