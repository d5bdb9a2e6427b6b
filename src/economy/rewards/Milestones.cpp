#include "economy/rewards/Milestones.h"

namespace {
/// Where endless lines end. No player gets there, but a damaged save could: its progress would use up all memory.
constexpr size_t MostMilestones = 1000;
}  // namespace

void MilestoneLineReward::SetState(int saved) {
    State = NameOf(RewardLineMilestoneState(saved)).empty() ? RewardLineMilestoneState::Locked
                                                            : RewardLineMilestoneState(saved);
}

MilestoneLine::MilestoneLine(std::vector<MilestoneLineReward> milestones, std::optional<MilestoneLineReward> repeatable)
    : _repeatable(std::move(repeatable)) {
    for (MilestoneLineReward& milestone : milestones)
        _milestones.push_back(std::make_unique<MilestoneLineReward>(std::move(milestone)));
    if (_repeatable && (_repeatable->Cost <= 0 || _milestones.empty()))
        throw std::invalid_argument("a repeated milestone needs a first one and a cost above 0");
}

void MilestoneLine::SetProgress(double progress, bool useReached) {
    if (progress < _progress) return;
    _progress = progress;
    while (_repeatable && _milestones.back()->Cost <= progress && _milestones.size() < MostMilestones)
        _milestones.push_back(std::make_unique<MilestoneLineReward>(
            MilestoneLineReward{_repeatable->RewardData, _milestones.back()->Cost + _repeatable->Cost, {}}));
    for (const auto& milestone : _milestones) {
        if (!milestone->IsAwaitingUnlock()) continue;
        if (progress < milestone->Cost) {
            if (useReached) {
                milestone->State = RewardLineMilestoneState::Reached;
                OnMilestoneReach.Raise();
            }
            break;
        }
        milestone->State = RewardLineMilestoneState::Unlocked;
        OnMilestoneUnlocked.Raise();
    }
    OnStateChanged.Raise();
}

MilestoneLine MilestoneLine::Copy() const {
    std::vector<MilestoneLineReward> fresh;
    for (const auto& milestone : _milestones) fresh.push_back({milestone->RewardData, milestone->Cost, {}});
    return MilestoneLine(std::move(fresh));
}

bool MilestoneLine::HasUnclaimedRewards() const {
    return std::any_of(_milestones.begin(), _milestones.end(), [](const auto& m) { return m->IsUnlocked(); });
}
bool MilestoneLine::IsCompleted() const {
    return std::all_of(_milestones.begin(), _milestones.end(), [](const auto& m) { return m->IsClaimed(); });
}

std::vector<RewardData> MilestoneLine::ClaimAllUnlockedRewards() {
    std::vector<RewardData> rewards;
    for (const auto& milestone : _milestones) {
        if (!milestone->IsUnlocked()) continue;
        milestone->State = RewardLineMilestoneState::Claimed;
        rewards.insert(rewards.end(), milestone->RewardData.begin(), milestone->RewardData.end());
    }
    if (!rewards.empty()) OnStateChanged.Raise();
    return rewards;
}
std::vector<RewardData> MilestoneLine::ClaimReward(MilestoneLineReward& milestone) {
    if (!milestone.IsUnlocked()) return {};
    milestone.State = RewardLineMilestoneState::Claimed;
    OnStateChanged.Raise();
    return milestone.RewardData;
}

std::vector<int> MilestoneLine::GetStates() const {
    std::vector<int> states;
    for (const auto& milestone : _milestones) states.push_back(milestone->GetState());
    return states;
}
void MilestoneLine::SetStates(const std::vector<int>& saved) {
    for (size_t i = 0; i < std::min(saved.size(), _milestones.size()); i++) _milestones[i]->SetState(saved[i]);
}
