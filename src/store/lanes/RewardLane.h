#pragma once
#include "economy/rewards/Rewards.h"

struct RewardLaneSave;

ENUM(LaneType, Normal = 0, Premium = 1, PremiumPlus = 2)
/// What progress along it is counted in.
ENUM(LanesCostType, Power = 0, Levels = 1, BattlePoints = 2)
ENUM(LanesRewardState, Locked = 0, Unlocked = 1, Claimed = 2)

struct RewardLaneItem {
    std::vector<RewardData> Rewards;
    LanesRewardState State = LanesRewardState::Locked;
};
struct RewardLaneLevel {
    int Level = 0;
    double Cost = 0;
    RewardLaneItem Items[3];  // by LaneType
    bool IsUnlocked = false;
    const RewardLaneItem& GetRewardLaneItem(LaneType type) const { return Items[int(type)]; }
    bool HasAvailableReward() const;
    bool IsCompleted() const;
};

struct RewardLaneConfig {
    std::string Id;
    LanesCostType CostType = LanesCostType::Power;
    int PremiumDiscount = 0, PremiumPlusDiscount = 0;  // how much more it holds than it costs, in percent
    std::string ProductIdPremium, ProductIdPremiumPlus;
};

/// Levels that are reached one after another, each with a free reward and two that must be bought. Its owner tells the
/// progress and what was bought, gives what is claimed, and saves it.
class RewardLane {
public:
    RewardLane(RewardLaneConfig config, std::vector<RewardLaneLevel> levels)
        : Config(std::move(config)), _levels(std::move(levels)) {}
    const RewardLaneConfig Config;
    const std::vector<RewardLaneLevel>& Levels() const { return _levels; }
    Subject<> OnStateChanged;

    /// Less than before changes nothing.
    void UpdateProgress(double progress);
    /// Opens the column that this product buys.
    void UnlockByProductId(const std::string& productId);
    void Unlock(LaneType type);
    /// Takes all that can be taken: the owner gives it.
    std::vector<RewardData> ClaimAll();

    bool IsBought(LaneType type) const { return _isBought[int(type)]; }
    bool CanBuy(LaneType type) const { return !IsBought(type); }
    /// Empty for what is free.
    std::string GetProductId(LaneType type) const;
    int CountUnclaimed() const;
    /// With all that can be bought.
    bool IsCompleted() const;
    /// Where the player wants to look first.
    size_t GetFocusLevelIndex() const;

    RewardLaneSave ToSave() const;
    void Restore(const RewardLaneSave& save);

private:
    std::vector<RewardLaneLevel> _levels;
    double _progress = 0;
    bool _isBought[3]{true, false, false};
};
