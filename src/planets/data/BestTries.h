#pragma once
#include "planets/data/PlanetData.h"

class ICommandApplier;
class Preferences;

/// How close the player has come to breaking the next core of each planet. Late in the game, this is the only progress
/// there for weeks. Only displayed, so it is not part of the save. Each account on this device has its own.
class BestTries {
public:
    BestTries(Preferences& preferences, ICommandApplier& save) : _preferences(preferences), _save(save) {}
    /// Remaining health of this core in the run that damaged it most, 0 to 1. 1 if no run has damaged it.
    double GetCoreLeft(Mode mode, int planetId, int level) const;
    /// Call after a lost run. Returns true if an earlier run had damaged this core, but less.
    bool Report(Mode mode, int planetId, int level, double coreLeft);

private:
    std::string KeyOf(Mode mode, int planetId) const;
    Preferences& _preferences;
    ICommandApplier& _save;
};
