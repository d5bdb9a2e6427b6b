#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "power/artifacts/Artifacts.h"

class Container;
enum class StatType : int;

/// Artifacts that belong together. The set is as strong as the weakest of them: its level is their lowest. At some
/// levels a new bonus takes the place of the one before.
class ArtifactSet {
public:
    using Stats = OrderedMap<StatType, double>;
    std::string SetId;
    OrderedMap<int, Stats> StatsByLevel;  // from this level of the set on
    std::vector<std::string> ArtifactIds;
    int Level = 0;

    /// The highest of the levels above that the set has reached; 0 for none.
    int CalculateNearestApplicableLevel() const;
    double GetStatBonus(StatType type) const;
};

std::vector<ArtifactSet> LoadArtifactSets();

class IArtifactSetEvents {
public:
    /// With the set's id, after its level has changed.
    Subject<std::string> OnArtifactSetUpgraded;
};

class IArtifactSetService {
public:
    virtual ~IArtifactSetService() = default;
    virtual const std::vector<ArtifactSet>& GetArtifactSets() const = 0;
    /// The sum over all sets.
    virtual double GetStatBonus(StatType type) const = 0;
};

void InstallArtifactSets(Container& container);
