#pragma once
#include "economy/rewards/Rewards.h"

/// Reached: the next one to open.
ENUM(RewardLineMilestoneState, Locked = 0, Reached = 1, Unlocked = 2, Claimed = 3)

/// Rewards that wait at one point of a way.
struct MilestoneLineReward {
    std::vector<::RewardData> RewardData;
    double Cost = 0;                      // the progress that opens it
    std::vector<std::string> Properties;  // marks of its owner
    RewardLineMilestoneState State = RewardLineMilestoneState::Locked;

    bool IsUnlocked() const { return State == RewardLineMilestoneState::Unlocked; }
    bool IsClaimed() const { return State == RewardLineMilestoneState::Claimed; }
    bool IsAwaitingUnlock() const { return !IsUnlocked() && !IsClaimed(); }
    /// As it is saved; a number that means nothing is Locked.
    int GetState() const { return int(State); }
    void SetState(int saved);
};

/// A growing number, and rewards along its way. It gives and saves nothing: its owner does both.
class MilestoneLine {
public:
    /// By rising cost. With a repeatable one the line never ends: it goes on with the same rewards, a cost apart.
    explicit MilestoneLine(std::vector<MilestoneLineReward> milestones,
                           std::optional<MilestoneLineReward> repeatable = {});
    const std::vector<std::unique_ptr<MilestoneLineReward>>& Milestones() const { return _milestones; }
    double Progress() const { return _progress; }
    void AddProgress(double by) { SetProgress(_progress + by, true); }
    /// It never falls. `useReached` marks the next one to open.
    void SetProgress(double progress, bool useReached);
    /// All its milestones anew, for the next period; that line does not go on without end.
    MilestoneLine Copy() const;
    bool HasUnclaimedRewards() const;
    bool IsCompleted() const;
    std::vector<RewardData> ClaimAllUnlockedRewards();
    /// Empty unless it is open and unclaimed.
    std::vector<RewardData> ClaimReward(MilestoneLineReward& milestone);

    std::vector<int> GetStates() const;
    /// States beyond the line are left out; what was not saved stays as it is.
    void SetStates(const std::vector<int>& saved);

    Subject<> OnStateChanged, OnMilestoneUnlocked, OnMilestoneReach;

private:
    std::vector<std::unique_ptr<MilestoneLineReward>> _milestones;
    std::optional<MilestoneLineReward> _repeatable;
    double _progress = 0;
};
