#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/Rewards.h"
#include "events/live/LuckyEvent.h"
#include "persistence/records/Events.h"

class PopupService;
class UsageLimitService;

/// One field of the disc.
struct LuckyWheelSlot {
    int SlotId = 0;  // its place, clockwise from 1 at the top
    int Rarity = 0;  // of its field
    double ProbabilityWeight = 0;
    bool IsUltimateReward = false;  // the grand prize
    ::RewardData RewardData;
};
/// A gift that is certain after so many spins.
struct LuckyWheelGuaranteedReward {
    int SlotId = 0;  // unlike that of any other rotation
    int TargetSpinsAmount = 0;
    ::RewardData RewardData;
};
struct LuckyWheelConfigData {
    double SpinCost = 0, X10SpinCost = 0;  // gems
    int SpinsToGetGuaranteedReward = 0;    // this spin wins the grand prize, if none did before
    std::vector<LuckyWheelSlot> SlotRewards;
    std::vector<LuckyWheelGuaranteedReward> GuaranteedRewardSlots;
};
struct LuckyWheelConfigurationAsset {
    OrderedMap<int, LuckyWheelConfigData> Wheels;  // by rotation
    void Load();
};

/// The wheel of one event, and how far the player has come with it. Every field can be won again and again, but the
/// grand prize leaves the disc with its first win.
class LuckyWheel {
public:
    LuckyWheel(const LuckyWheelConfigData& config, LuckyWheelSaveData saved);
    const LuckyWheelConfigData& Config() const { return _config; }
    const LuckyWheelSaveData& Saved() const { return _saved; }

    const LuckyWheelSlot& GetUltimateRewardSlot() const;
    /// In place of that of the table: who has the ship plays for something else.
    void SetUltimateReward(const RewardData& reward);
    const LuckyWheelSlot& Spin(Random& random);
    /// Of the next spin, the likeliest first.
    std::vector<RewardChanceData> GetRewardsDropChances() const;

    bool IsClaimed(const LuckyWheelGuaranteedReward& gift) const;
    bool CanClaim(const LuckyWheelGuaranteedReward& gift) const;
    bool CanClaimAnyGuaranteedReward() const;
    /// Those among them that wait count as claimed from now on; 0 … all.
    std::vector<RewardData> Claim(int slotId);
    std::vector<RewardData> ClaimAll();

private:
    bool IsUltimateRewardSpin() const;
    double WeightOf(const LuckyWheelSlot& slot) const;
    LuckyWheelConfigData _config;
    LuckyWheelSaveData _saved;
};

/// What came of one tap, spin by spin. All of it is the player's already.
struct LuckyWheelSpinResultData {
    std::vector<int> SlotIds;
    std::vector<RewardHandler> RewardsHandlers;
};

/// From Friday to Monday the player spins for gems, and once a day for a film.
class LuckyWheelService : public LuckyEvent {
public:
    static constexpr int BigSpinCount = 10;
    LuckyWheelService(LiveEventGround& ground, LuckGround& luck, ConfigReference<LuckyWheelConfigurationAsset>& config,
                      UsageLimitService& limits, PopupService& popups);

    /// The one that turns now, or turned last in this menu. Null before the first.
    const LuckyWheel* GetCurrentLuckyWheel() const { return _wheel ? &*_wheel : nullptr; }
    /// 1 or 10 times. Empty if it cannot be; the player learns why.
    std::optional<LuckyWheelSpinResultData> Spin(int times);
    /// Also when the event has ended during the film.
    std::optional<LuckyWheelSpinResultData> SpinForAd();
    bool CanWatchFreeSpinAd() const;
    void ClaimGuaranteedReward(int slotId);
    bool HasNews() const override;

protected:
    bool HasRotation(int rotationId) const override;
    LiveEventRecord GetRecord() const override;
    void Begin(const ScheduleEventConfig& event) override;
    void GoOn(const ScheduleEventConfig& event) override { Restore({event.Id, event.RotationId}); }
    /// Gifts that wait are given at once.
    void Reset() override;

private:
    void Restore(const LiveEventRecord& event);
    LuckyWheelSpinResultData Turn(int times);
    void GiveWhatWaits();
    void Save();
    ConfigReference<LuckyWheelConfigurationAsset>& _config;
    UsageLimitService& _limits;
    PopupService& _popups;
    int _eventId = -1;
    std::optional<LuckyWheel> _wheel;
};
