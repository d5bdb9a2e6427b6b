#include "backend/time/RewardClock.h"

#include "backend/time/Timers.h"
#include "engine/core/Json.h"
#include "engine/platform/Device.h"

namespace {
constexpr int64_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;
constexpr int64_t MaxAhead = 14 * Day;  // of the server's time
constexpr const char* Key = "RewardClock";
}  // namespace

RewardClock::RewardClock(ITimeProvider& time, Preferences& preferences) : _time(time), _preferences(preferences) {
    Problems ignored;
    _last = FromJson<Reading>(_preferences.GetText(Key, "{}"), &ignored);
}

/// Time without a reply from the server.
int64_t RewardClock::Estimate(int64_t device) const {
    if (!_last.Reward) return device;
    const int64_t estimate = _last.Reward + std::clamp<int64_t>(device - _last.Device, 0, Day);
    return _last.Server ? std::min(estimate, _last.Server + MaxAhead) : estimate;
}

int64_t RewardClock::Milliseconds() {
    const int64_t device = _time.CurrentTimeMilliseconds();
    // the date may be wrong
    if (_last.Reward && device - _last.Device >= Day && _time.IsWaitingForServer()) return _last.Reward;
    const bool isServerKnown = _time.IsServerTimeKnown();
    const int64_t estimate = Estimate(device);
    int64_t now = estimate;
    if (isServerKnown) {
        const int64_t server = _time.EventTimeMilliseconds(), ahead = _last.Reward - server;
        now = _last.Server && ahead > 0 && ahead <= MaxAhead ? _last.Reward : server;
    }
    const bool isLastUsable = std::abs(device - _last.Device) < Hour && std::abs(now - estimate) < Minute;
    if (isServerKnown == _wasServerKnown && isLastUsable) return now;
    _wasServerKnown = isServerKnown;
    _last = {now, device, isServerKnown ? _time.EventTimeMilliseconds() : _last.Server};
    _preferences.Set(Key, ToJson(_last));
    return now;
}

int64_t RewardClock::Until(int64_t unixMs) {
    const int64_t now = Milliseconds();
    return unixMs - (_time.IsServerTimeKnown() ? std::min(now, _time.EventTimeMilliseconds()) : now);
}
