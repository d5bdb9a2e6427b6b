#pragma once
#include "economy/rewards/Milestones.h"

class AnalyticsEventsSender;
class PlayerWalletEvents;
class PlayerWalletService;
class Random;

/// What is spent in the vault, and what counts there.
namespace DigCurrency {
inline constexpr const char *Pickaxes = "DigEventEnergy", *Points = "DigEventPoints";
}

/// What the points of one vault bring. A ship at its end that the player has already gives way to something else; what
/// that is, is decided once for the whole event.
class DigRewardsService {
public:
    DigRewardsService(ICommandApplier& save, PlayerWalletService& wallet, PlayerWalletEvents& events,
                      RewardGiverService& rewards, AnalyticsEventsSender& analytics, Random& random)
        : _save(save), _wallet(wallet), _events(events), _rewards(rewards), _analytics(analytics), _random(random) {}
    bool HasRotation(int rotationId) const;
    /// The line of the event that the save names, with all that was reached and claimed; it follows the points.
    void LoadEvent();
    void Dispose();

    /// Null while no event is loaded.
    MilestoneLine* GetMilestoneLine() { return _line.get(); }
    /// The first that is not claimed; else the last.
    MilestoneLineReward& GetNext() const;
    bool HasUnclaimedRewards() const { return _line && _line->HasUnclaimedRewards(); }
    /// Empty unless it is open and unclaimed.
    std::vector<RewardHandler> ClaimMilestoneReward(MilestoneLineReward& milestone);
    /// Whoever takes them gives them.
    std::vector<RewardData> ClaimAllRewards();

    /// The best of it, before it is opened.
    std::vector<RewardData> GetPreviewRewards() const;
    /// The dearest one, and its cost. What is repeated does not count.
    const MilestoneLineReward& GetUltimateReward() const { return *_line->Milestones()[_ultimate]; }

private:
    RewardData Decide(const RewardData& reward);
    void UpdateProgress();
    void SaveStates();
    ICommandApplier& _save;
    PlayerWalletService& _wallet;
    PlayerWalletEvents& _events;
    RewardGiverService& _rewards;
    AnalyticsEventsSender& _analytics;
    Random& _random;
    std::unique_ptr<MilestoneLine> _line;
    size_t _ultimate = 0;
    Subscriptions _subscriptions;
};
