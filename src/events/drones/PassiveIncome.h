#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/rewards/Rewards.h"

class LifetimeBoosterService;
class ITimeProvider;
class ITimerService;
class PlanetNormalService;
class Random;
struct IapEvents;
struct RewardSave;

struct PassiveIncomeUnlockConfig : BaseUnlockConfig {};

/// Times in seconds.
struct PassiveIncomeConfig {
    int cycleInterval = 300, maxPassiveTime = 86400, quickClaimInterval = 3600, notificationMinTime = 1800,
        quickClaimPerDay = 2;
    FIELDS(cycleInterval, maxPassiveTime, quickClaimInterval, notificationMinTime, quickClaimPerDay)
    void Load();
    int QuickClaimCycles() const { return quickClaimInterval / cycleInterval; }

    /// What a planet pays in a cycle, by the best level reached there, counted from 0.
    using Levels = std::vector<OrderedMap<std::string, double>>;
    OrderedMap<int, Levels> Planets;
    struct Extra {
        RewardData Reward;
        double ChancePercentage = 0;  // in each cycle
    };
    std::vector<Extra> Extras;
};

/// Drones that mine while the player is away, on every planet that he has reached. What they bring lies on a pile, until
/// their hold is full. Twice a day a film brings an hour's worth at once. Lives with the menu; times in milliseconds.
class PassiveIncomeService {
public:
    static constexpr const char *QuickClaimTimerId = "PassiveIncomeQuickClaim", *Booster = "PassiveIncomeBooster";
    PassiveIncomeService(ICommandApplier& save, ConfigReference<PassiveIncomeConfig>& config,
                         FeatureUnlockService& unlocks, ConfigReference<PassiveIncomeUnlockConfig>& gate,
                         PlanetNormalService& planets, LifetimeBoosterService& boosters, ITimeProvider& time,
                         ITimerService& timers, RewardGiverService& rewards, IapEvents& store, Random& random)
        : _save(save),
          _config(config),
          _unlocks(unlocks),
          _gate(gate),
          _planets(planets),
          _boosters(boosters),
          _time(time),
          _timers(timers),
          _rewards(rewards),
          _store(store),
          _random(random) {}
    void Initialize();
    void Dispose() { _subscriptions.Clear(); }
    bool IsFeatureUnlocked() const;

    /// Puts on the pile what has come in by now.
    void Generate();
    /// The same, and then all that lies there, the best first. Only whole things can be claimed; the rest waits.
    std::vector<RewardData> GenerateAndGetRewards();
    std::vector<RewardHandler> ClaimPassiveRewards();
    /// How long the drones have been mining since the last claim, at most until the hold is full.
    int64_t GetPassiveTimePassed() const;
    int64_t GetPassiveMaxTime() const;
    int64_t GetCycleTimeRemaining() const;
    double GetMultiplier() const;

    /// For a film. Empty if none is left today.
    std::vector<RewardHandler> QuickClaimRewards();
    int GetQuickClaimsLeft() const;
    int GetQuickRewardMaxChances() const { return _config->quickClaimPerDay; }
    int64_t SecondsToQuickClaims() const;
    /// Worth a look: a full half hour, or a film.
    bool HasNews() const;

    Subject<> OnPassiveIncomeChanged, OnQuickClaimChanged;

private:
    using Pile = std::vector<RewardSave>;
    void HeedClock();
    void Add(Pile& pile, const RewardData& reward) const;
    void Mine(Pile& pile, int cycles);
    void DoublePile();
    int64_t CycleLength() const { return _config->cycleInterval * int64_t(1000); }
    ICommandApplier& _save;
    ConfigReference<PassiveIncomeConfig>& _config;
    FeatureUnlockService& _unlocks;
    ConfigReference<PassiveIncomeUnlockConfig>& _gate;
    PlanetNormalService& _planets;
    LifetimeBoosterService& _boosters;
    ITimeProvider& _time;
    ITimerService& _timers;
    RewardGiverService& _rewards;
    IapEvents& _store;
    Random& _random;
    Subscriptions _subscriptions;
};
