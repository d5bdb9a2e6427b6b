#pragma once
#include "power/artifacts/Artifacts.h"
#include "power/stats/StatType.h"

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
using ArtifactSetEvents = IArtifactSetEvents;

class IArtifactSetService {
public:
    virtual ~IArtifactSetService() = default;
    virtual const std::vector<ArtifactSet>& GetArtifactSets() const = 0;
    /// The sum over all sets.
    virtual double GetStatBonus(StatType type) const = 0;
};
class ArtifactSetService : public IArtifactSetService {
public:
    ArtifactSetService(IArtifactService& artifacts, IArtifactEvents& artifactEvents, IArtifactSetEvents& events)
        : _artifacts(artifacts), _artifactEvents(artifactEvents), _events(events) {}
    void Initialize();
    void Dispose() { _subscription.End(); }
    const std::vector<ArtifactSet>& GetArtifactSets() const override { return _sets; }
    double GetStatBonus(StatType type) const override;

private:
    int CalculateArtifactSetLevel(const ArtifactSet& set) const;
    void RecalculateSetLevels(const std::string& artifactKey);
    IArtifactService& _artifacts;
    IArtifactEvents& _artifactEvents;
    IArtifactSetEvents& _events;
    std::vector<ArtifactSet> _sets;
    Subscription _subscription;
};

void InstallArtifactSets(Container& container);
