#pragma once
#include "engine/core/Stream.h"

// What is broken or killed gives experience, and experience gives a choice of perks.

class PerkExperienceEvents {
public:
    /// So many at once.
    Subject<int> PlayerLevelsGained;
    /// With all that the run has collected.
    Subject<double> ExperienceGained;
};

class IPerkExperienceService {
public:
    virtual ~IPerkExperienceService() = default;
    /// The planet tells how many stones a level has.
    virtual void AddTotalResourceCount(double count) = 0;
    /// Choices from the start, where the mode knows them.
    virtual void AddBonusPerkSelection(const std::string& sourceId, int amount) = 0;
    virtual void RemoveBonusPerkSelection(const std::string& sourceId) = 0;
    virtual int GetPlayerLevel() const = 0;
    virtual double GetExperienceCollected() const = 0;
    /// Choices still to be made.
    virtual void IncreasePendingLevels(int amount) = 0;
    virtual int GetPendingLevels() const = 0;
    virtual void SetExperienceCollected(double experience) = 0;
};

class IPerkExperienceConfig {
public:
    virtual ~IPerkExperienceConfig() = default;
    /// What a level is worth; 0 for one that the table lacks.
    virtual double GetPlanetTotalExperience(int level) const = 0;
    /// All the experience needed for the perk of that number; −1 when there is no such perk. A level beyond the table
    /// counts as its last.
    virtual double GetPerkExperienceRequired(int maxLevelReached, int perkNumber) const = 0;
    virtual int GetMaxPlanetCap() const = 0;
};
