#include "events/daily/DailyGift.h"

#include "backend/time/Timers.h"
#include "engine/core/Pick.h"
#include "engine/core/Sheet.h"
#include "persistence/records/Events.h"
#include "persistence/SaveCommands.h"

namespace {
struct GiftRow {
    std::vector<RewardData> reward;
    double weight = 0;
    FIELDS(reward, weight)
};
}  // namespace

void DailyGiftAdConfig::Load() {
    double total = 0;
    for (const auto& row : LoadRows<GiftRow>("DailyGiftAdConfig_Content")) {
        Chances.push_back({row.reward.at(0), row.weight});
        total += row.weight;
    }
    for (RewardChanceData& chance : Chances) chance.ProbabilityPercent *= 100 / total;
    std::ranges::stable_sort(Chances, std::greater{}, &RewardChanceData::ProbabilityPercent);
}

void DailyGiftAdService::Initialize() {
    if (!IsFeatureUnlocked()) return;
    _timers.RenewDaily(TimerId, _subscriptions, [this] { SetAdAvailable(true); });
}
bool DailyGiftAdService::IsFeatureUnlocked() const {
    return _unlocks.IsUnlocked(_gate->Conditions, AnonymousEntry("DailyGiftAdService"));
}
bool DailyGiftAdService::IsAdAvailable() const { return _save.Get<DailyGiftAdSave>().IsAdAvailable; }
void DailyGiftAdService::SetAdAvailable(bool isAvailable) {
    _save.Change<DailyGiftAdSave>([&](auto& save) { save.IsAdAvailable = isAvailable; });
    OnAdStatusChanged.Raise();
}

std::vector<RewardHandler> DailyGiftAdService::Open() {
    if (!IsAdAvailable()) return {};
    SetAdAvailable(false);
    return _rewards.GiveAll({Pick(_random, GetChances(), &RewardChanceData::ProbabilityPercent).RewardData});
}

// ---- free gems

void DailyGemsService::Initialize() {
    _timers.RenewDaily(DailyGemsTimerId, _subscriptions, [this] { SetClaimed(false); });
}
bool DailyGemsService::IsClaimable() const { return !_save.Get<DailyGemsSave>().IsClaimed; }
int64_t DailyGemsService::SecondsToNext() const { return _timers.GetRemainingTimeInSeconds(DailyGemsTimerId); }
void DailyGemsService::SetClaimed(bool isClaimed) {
    _save.Change<DailyGemsSave>([&](auto& save) { save.IsClaimed = isClaimed; });
    IsClaimableSubject.Raise(IsClaimable());
}

void DailyGemsService::Claim() {
    if (!IsClaimable()) return;
    SetClaimed(true);
    _rewards.GiveAll({GetReward()}).front()->Animate({});
}

void InstallDailyGift(Container& container) {
    ConfigAssetHelper::InstallConfig<DailyGiftAdConfig>(container);
    ConfigAssetHelper::InstallResourceConfig<DailyGiftAdUnlockConfig>(container);
    container.Bind<DailyGiftAdService>();
}
void InstallDailyGems(Container& container) { container.Bind<DailyGemsService>(); }
