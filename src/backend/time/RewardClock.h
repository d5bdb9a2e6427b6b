#pragma once
#include "engine/core/Fields.h"

class ITimeProvider;
class Preferences;

/// Time for everything that players get by the day: the server's time. Without a reply it follows the device's clock,
/// but a changed date counts as 24 hours at most, and as two weeks at most until the server replies again. Days that
/// were given too early are not given again: the clock then stands still until the server's time has caught up.
class RewardClock {
public:
    RewardClock(ITimeProvider& time, Preferences& preferences);
    /// Unix time.
    int64_t Milliseconds();
    int64_t Seconds() { return Milliseconds() / 1000; }
    /// Time until this clock shows the given time, also if it stands still now. In milliseconds.
    int64_t Until(int64_t unixMs);

private:
    /// All in Unix milliseconds; 0 if never set.
    struct Reading {
        int64_t Reward = 0, Device = 0, Server = 0;
        FIELDS(Reward, Device, Server)
    };
    int64_t Estimate(int64_t device) const;
    ITimeProvider& _time;
    Preferences& _preferences;
    Reading _last;
    bool _wasServerKnown = false;
};
