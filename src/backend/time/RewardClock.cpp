#include "backend/time/RewardClock.h"

#include "backend/time/Timers.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"

namespace {
constexpr int64_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;
constexpr int64_t MaxAhead = 14 * Day;  // of the server's time

/// Returns an empty reading if it is damaged.
RewardClockSave GetLast(const ICommandApplier& save) {
    constexpr int64_t LastDate = 253'402'300'799'000;  // the end of the year 9999
    const auto& last = save.Get<RewardClockSave>();
    const auto [first, latest] = std::minmax({last.Reward, last.Device, last.Server});
    return first < 0 || latest > LastDate ? RewardClockSave() : last;
}

/// Time without a reply from the server.
int64_t Estimate(const RewardClockSave& last, int64_t device) {
    if (!last.Reward) return device;
    const int64_t estimate = last.Reward + std::clamp<int64_t>(device - last.Device, 0, Day);
    return last.Server ? std::min(estimate, last.Server + MaxAhead) : estimate;
}
}  // namespace

int64_t RewardClock::Milliseconds() {
    const int64_t device = _time.CurrentTimeMilliseconds();
    const RewardClockSave last = GetLast(_save);
    // the date may be wrong
    if (last.Reward && device - last.Device >= Day && _time.IsWaitingForServer()) return last.Reward;
    const bool isServerKnown = _time.IsServerTimeKnown();
    const int64_t estimate = Estimate(last, device);
    int64_t now = estimate;
    if (isServerKnown) {
        const int64_t server = _time.EventTimeMilliseconds(), ahead = last.Reward - server;
        now = last.Server && ahead > 0 && ahead <= MaxAhead ? last.Reward : server;
    }
    const bool isLastUsable = std::abs(device - last.Device) < Hour && std::abs(now - estimate) < Minute;
    if (isServerKnown == _wasServerKnown && isLastUsable) return now;
    _wasServerKnown = isServerKnown;
    _save.Change<RewardClockSave>(
        [&](auto& save) { save = {now, device, isServerKnown ? _time.EventTimeMilliseconds() : last.Server}; });
    return now;
}

int64_t RewardClock::Until(int64_t unixMs) {
    const int64_t now = Milliseconds();
    return unixMs - (_time.IsServerTimeKnown() ? std::min(now, _time.EventTimeMilliseconds()) : now);
}
