#include "power/artifacts/ArtifactSets.h"

#include "app/sheets/ArtifactsConfig.h"

int ArtifactSet::CalculateNearestApplicableLevel() const {
    int nearest = 0;
    for (const auto& [from, stats] : StatsByLevel)
        if (from <= Level) nearest = std::max(nearest, from);
    return nearest;
}
double ArtifactSet::GetStatBonus(StatType type) const {
    const int nearest = CalculateNearestApplicableLevel();
    return nearest == 0 ? 0 : StatsByLevel.Find(nearest)->Get(type);
}

std::vector<ArtifactSet> ArtifactSetConfigurationAsset::LoadArtifactSets() const {
    std::vector<ArtifactSet> sets;
    const auto base = LoadSheet<ArtifactsConfig_SetsBase>();
    for (size_t i = 0; i < base.set_id.size(); i++) {
        for (const ArtifactSet& set : sets)
            if (set.SetId == base.set_id[i])
                throw DataError("ArtifactsConfig_SetsBase: " + set.SetId + " stands twice");
        sets.push_back({base.set_id[i], {}, base.artifact_ids[i]});
    }
    const auto stats = LoadSheet<ArtifactsConfig_SetStats>();
    constexpr std::string_view sheet = ArtifactsConfig_SetStats::SheetName;
    for (size_t i = 0; i < stats.set_id.size(); i++) {
        auto values = ValuesByName<StatType>(stats.set_stats[i], sheet);
        for (ArtifactSet& set : sets) {
            if (set.SetId != stats.set_id[i]) continue;
            if (set.StatsByLevel.Contains(stats.artifact_level[i]))
                throw DataError(Format("{0}: {1} has level {2} twice", {sheet, set.SetId, stats.artifact_level[i]}));
            set.StatsByLevel[stats.artifact_level[i]] = std::move(values);
            break;
        }
    }
    return sets;
}

void ArtifactSetService::Initialize() {
    _sets = _tables.LoadArtifactSets();
    for (ArtifactSet& set : _sets) set.Level = CalculateArtifactSetLevel(set);
    _subscription = _artifactEvents.OnArtifactUpgraded.Subscribe(
        [this](const std::string& artifactKey) { RecalculateSetLevels(artifactKey); });
}

int ArtifactSetService::CalculateArtifactSetLevel(const ArtifactSet& set) const {
    int level = 100;
    for (const std::string& key : set.ArtifactIds) level = std::min(level, _artifacts.GetArtifact(key).Level());
    return level;
}

void ArtifactSetService::RecalculateSetLevels(const std::string& artifactKey) {
    for (ArtifactSet& set : _sets) {
        if (std::find(set.ArtifactIds.begin(), set.ArtifactIds.end(), artifactKey) == set.ArtifactIds.end()) continue;
        const int before = std::exchange(set.Level, CalculateArtifactSetLevel(set));
        if (before != set.Level) _events.OnArtifactSetUpgraded.Raise(set.SetId);
    }
}

double ArtifactSetService::GetStatBonus(StatType type) const {
    double sum = 0;
    for (const ArtifactSet& set : _sets) sum += set.GetStatBonus(type);
    return sum;
}

void InstallArtifactSets(Container& container) {
    container.Bind<ArtifactSetConfigurationAsset>().As<IArtifactSetConfiguration>();
    container.Bind<ArtifactSetEvents>();
    container.Bind<ArtifactSetService>().As<IArtifactSetService>();
}
