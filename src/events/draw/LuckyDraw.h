#pragma once
#include "app/config/ConfigReference.h"
#include "events/live/LuckyEvent.h"
#include "persistence/records/Events.h"

struct LuckyDrawSlot {
    int SlotId = 0;  // its place on the table, from 1
    double ProbabilityWeight = 0;
    int Rarity = 0;  // of its frame
    ::RewardData RewardData;
};
struct LuckyDrawConfigData {
    std::vector<LuckyDrawSlot> Slots;
    OrderedMap<int, double> GemPrices;  // by the number of the draw
    bool IsMini = false;
    bool IsWhole() const;
};
struct LuckyDrawConfigurationAsset {
    OrderedMap<int, LuckyDrawConfigData> Draws;  // by rotation
    void Load();
};

/// The cards of one event. Each is won once, and every draw costs more than the one before.
class LuckyDraw {
public:
    LuckyDraw(const LuckyDrawConfigData& config, LuckyDrawEventSave saved);
    const LuckyDrawConfigData& Config() const { return _config; }
    const LuckyDrawEventSave& Saved() const { return _saved; }

    bool IsClaimed(int slotId) const;
    bool ClaimedAllRewards() const { return _saved.ClaimedSlots.size() == _config.Slots.size(); }
    /// Something stands in place of what the player had already.
    bool ContainsReplacedRewards() const { return _isReplaced; }
    /// Of the next draw, never more than of the last.
    double GetGemsPrice() const;
    /// One of those that are left.
    const LuckyDrawSlot& Draw(Random& random);
    /// Those that are left come first.
    std::vector<RewardChanceData> GetRewardsDropChances() const;

private:
    std::vector<const LuckyDrawSlot*> GetUnclaimedSlots() const;
    LuckyDrawConfigData _config;
    LuckyDrawEventSave _saved;
    bool _isReplaced = false;
};

/// For a weekend the player draws cards for gems. A mini draw is over for whoever has them all.
class LuckyDrawService : public LuckyEvent {
public:
    LuckyDrawService(LiveEventGround& ground, LuckGround& luck, ConfigReference<LuckyDrawConfigurationAsset>& config);

    /// The one that runs, or ran last in this menu. Null before the first.
    const LuckyDraw* GetCurrentDraw() const { return _draw ? &*_draw : nullptr; }
    struct Result {
        int SlotId = 0;
        RewardHandler Reward;  // given already
    };
    /// Empty if it cannot be; the player learns why.
    std::optional<Result> Draw();
    bool IsAvailable() const override;
    /// The next card can be paid.
    bool HasNews() const override;

protected:
    bool HasRotation(int rotationId) const override;
    LiveEventRecord GetRecord() const override;
    void Begin(const ScheduleEventConfig& event) override;
    void GoOn(const ScheduleEventConfig& event) override;
    /// The save keeps its cards until the next one begins: a clock that is set back finds them as they were.
    void Reset() override {}
    bool IsDone() const override { return _draw->ClaimedAllRewards() || !IsAvailable(); }

private:
    ConfigReference<LuckyDrawConfigurationAsset>& _config;
    int _eventId = -1;
    std::optional<LuckyDraw> _draw;
};
