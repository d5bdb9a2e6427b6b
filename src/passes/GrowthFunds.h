#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/ConditionReads.h"
#include "economy/conditions/FeatureUnlock.h"
#include "store/lanes/RewardLane.h"

class AnalyticsEventsSender;
class IapPendingRewardService;
class IShipStatsProxy;
class PlanetRepository;

/// When they are offered: assets/config/GrowthFundUnlockConfig.json.
struct GrowthFundUnlockConfig : BaseUnlockConfig {};

/// One fund: a lane for each of its stages.
struct GrowthFundGroup {
    std::string Id;
    std::vector<std::unique_ptr<RewardLane>> Stages;
    bool AllStagesCompleted() const { return std::ranges::all_of(Stages, &RewardLane::IsCompleted, Of); }
    bool HasUnclaimedRewards() const;
    /// Those that the player has come to.
    int GetDisplayStageCount() const;
    /// Where he wants to look first.
    int GetCurrentStageId() const;

private:
    static const RewardLane& Of(const std::unique_ptr<RewardLane>& stage) { return *stage; }
};

/// Funds pay for what the player has reached for good: power, or cores. They never end. Each stage has two columns that
/// are bought once.
class GrowthFundService : public IGrowthFunds {
public:
    static constexpr int Order = 41;  // once the sale is open
    GrowthFundService(ICommandApplier& save, IShipStatsProxy& ship, PlanetRepository& planets,
                      RewardGiverService& rewards, IapPendingRewardService& sale, FeatureUnlockService& unlocks,
                      ConfigReference<GrowthFundUnlockConfig>& gate, AnalyticsEventsSender& analytics)
        : _save(save),
          _ship(ship),
          _planets(planets),
          _rewards(rewards),
          _sale(sale),
          _unlocks(unlocks),
          _gate(gate),
          _analytics(analytics) {}
    void Initialize();
    bool IsFeatureUnlocked() const;
    bool IsAllBought(const std::string& fund, int stage) const override;

    /// In the order in which they are shown.
    const std::vector<GrowthFundGroup>& GetAllGrowthFundGroups() const { return _funds; }
    bool AllFundsCompleted() const { return std::ranges::all_of(_funds, &GrowthFundGroup::AllStagesCompleted); }
    bool HasUnclaimedRewards() const { return std::ranges::any_of(_funds, &GrowthFundGroup::HasUnclaimedRewards); }
    /// What the funds of power go by, also in the menus of events with a ship of their own.
    double GetPowerLevel() const;
    /// Catches up with the player.
    void UpdateAllGrowthFunds();
    /// Gives all that waits in this fund.
    std::vector<RewardHandler> ClaimAllUnlocked(const GrowthFundGroup& fund);

private:
    void Load();
    void Save(const std::string& fund, int stage, const RewardLane& lane);
    ICommandApplier& _save;
    IShipStatsProxy& _ship;
    PlanetRepository& _planets;
    RewardGiverService& _rewards;
    IapPendingRewardService& _sale;
    FeatureUnlockService& _unlocks;
    ConfigReference<GrowthFundUnlockConfig>& _gate;
    AnalyticsEventsSender& _analytics;
    std::vector<GrowthFundGroup> _funds;
    Subscriptions _changed;
};
