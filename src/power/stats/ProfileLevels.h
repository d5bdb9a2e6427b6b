#pragma once
#include <cmath>

/// The level of a ship, an item or an artifact in another player's profile. Profiles come from other machines, so a
/// number may be anything: what is none or below 0 counts as 0, what is too high as the highest.
inline int LevelFromProfile(double level, int maxLevel) {
    if (!std::isfinite(level) || level < 0) return 0;
    return level < maxLevel ? int(level) : maxLevel;
}
