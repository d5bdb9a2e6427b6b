#include "combat/perks/Experience.h"
#include "app/config/ConfigReference.h"
#include "combat/perks/PerksRepository.h"
#include "drilling/run/RunState.h"
#include "drilling/stones/ResourceHarvest.h"
#include "engine/core/Sheet.h"
#include "power/stats/ShipStatsProxy.h"

/// From the sheets GameplayPerksConfig_Experience and GameplayPerksConfig_PlayerLevel.
class CampaignPerkExperienceConfig : public IPerkExperienceConfig {
public:
    void Load();
    double GetPlanetTotalExperience(int level) const override { return _planetLevelToTotalExperience.Get(level); }
    double GetPerkExperienceRequired(int maxLevelReached, int perkNumber) const override;
    int GetMaxPlanetCap() const override { return _cap; }

private:
    OrderedMap<int, double> _planetLevelToTotalExperience;
    OrderedMap<int, OrderedMap<int, double>> _maxPlanetReachedToPerkExperienceRequired;
    int _cap = 0;
};

/// Every level is worth the same to everybody: stones pay it in parts, and the core pays what is left of it.
class CampaignPerkExperienceService : public IPerkExperienceService {
public:
    static constexpr int Order = 1;           // after the run has begun
    static constexpr double FallSeconds = 1;  // from a core's last blow until its experience is told
    CampaignPerkExperienceService(IPerkExperienceConfig& config, PerkExperienceEvents& events,
                                  ILevelProgressionRepository& progress, ILevelProgressionService& run,
                                  IPerksRepository& perks, ResourceHarvestEvents& harvest, IShipStatsProxy& ship)
        : _config(config),
          _events(events),
          _progress(progress),
          _run(run),
          _perks(perks),
          _harvest(harvest),
          _ship(ship) {}
    void Initialize();
    void Dispose() {
        _subscriptions.Dispose();
        _tasks.Clear();
    }

    void AddTotalResourceCount(double count) override { _totalResourceCount += count; }
    void AddBonusPerkSelection(const std::string&, int) override {}
    void RemoveBonusPerkSelection(const std::string&) override {}
    int GetPlayerLevel() const override;
    double GetExperienceCollected() const override;
    void IncreasePendingLevels(int amount) override;
    int GetPendingLevels() const override;
    void SetExperienceCollected(double experience) override;

private:
    void GatherStones();
    void GatherCore();
    double LevelWorth() const;
    /// Returns the levels gained.
    int Collect(double experience);
    void Tell(int levelsGained);
    Task<> TellAfterTheFall(int levelsGained);
    IPerkExperienceConfig& _config;
    PerkExperienceEvents& _events;
    ILevelProgressionRepository& _progress;
    ILevelProgressionService& _run;
    IPerksRepository& _perks;
    ResourceHarvestEvents& _harvest;
    IShipStatsProxy& _ship;
    double _totalResourceCount = 0, _currentLevelExperience = 0;
    int64_t _destroyedResourceCount = 0;  // since the last gathering
    Subscriptions _subscriptions;
    Tasks _tasks;
};

// ---- the table

namespace {
struct LevelRow {
    int level = 0;
    double total_experience = 0;
    FIELDS(level, total_experience)
};
struct PerkLevelRow {
    int planet_id = 0, level = 0;
    double total_experience = 0;
    FIELDS(planet_id, level, total_experience)
};
/// Throws for a key that stands there already.
template <class K, class V>
V& AddNew(OrderedMap<K, V>& map, K key, const char* table) {
    if (map.Contains(key)) throw DataError(Format("{0}: {1} stands there twice", {table, key}));
    return map[key];
}
}  // namespace

void CampaignPerkExperienceConfig::Load() {
    constexpr const char *levels = "GameplayPerksConfig_Experience", *perks = "GameplayPerksConfig_PlayerLevel";
    for (const LevelRow& row : LoadRows<LevelRow>(levels)) {
        AddNew(_planetLevelToTotalExperience, row.level, levels) = row.total_experience;
        _cap = std::max(_cap, row.level);
    }
    for (const PerkLevelRow& row : LoadRows<PerkLevelRow>(perks))
        AddNew(_maxPlanetReachedToPerkExperienceRequired[row.planet_id], row.level, perks) = row.total_experience;
    if (!_maxPlanetReachedToPerkExperienceRequired.Contains(_cap))
        throw DataError(Format("{0}: there are no rows for {1}, the last one", {perks, _cap}));
}

double CampaignPerkExperienceConfig::GetPerkExperienceRequired(int maxLevelReached, int perkNumber) const {
    const auto* bucket = _maxPlanetReachedToPerkExperienceRequired.Find(maxLevelReached);
    if (!bucket) bucket = _maxPlanetReachedToPerkExperienceRequired.Find(_cap);
    const double* required = bucket ? bucket->Find(perkNumber) : nullptr;
    return required ? *required : -1;
}

// ---- the service

int CampaignPerkExperienceService::GetPlayerLevel() const { return _progress.GetPlayerLevel(); }
double CampaignPerkExperienceService::GetExperienceCollected() const { return _progress.GetExperienceCollected(); }
void CampaignPerkExperienceService::IncreasePendingLevels(int amount) { _perks.IncreasePendingLevels(amount); }
int CampaignPerkExperienceService::GetPendingLevels() const { return _perks.GetPendingLevels(); }
void CampaignPerkExperienceService::SetExperienceCollected(double) {
    Log::Warning("Experience is managed by levelProgressionRepository, this method should not be called.");
}

void CampaignPerkExperienceService::Initialize() {
    _subscriptions += _harvest.ResourceDestroyed.Subscribe([this] { _destroyedResourceCount++; });
    _subscriptions += _harvest.ResourceDestroyed.LastOfFrame().Subscribe([this] { GatherStones(); });
    _subscriptions += _harvest.CoreDestroyed.Subscribe([this] { GatherCore(); });
}

double CampaignPerkExperienceService::LevelWorth() const {
    return _config.GetPlanetTotalExperience(_progress.GetCurrentPlanetLevel() - _progress.GetStartLevel()) *
           (1 + _ship.GetStat(StatGroup::ExperienceGainMultiplier));
}

void CampaignPerkExperienceService::GatherStones() {
    const double destroyed = double(std::exchange(_destroyedResourceCount, 0));
    if (_totalResourceCount <= 0) return;
    const double gain = destroyed / _totalResourceCount * LevelWorth();
    _currentLevelExperience += gain;
    Tell(Collect(GetExperienceCollected() + gain));
}

void CampaignPerkExperienceService::GatherCore() {
    _subscriptions.Clear();
    if (_run.IsLastLevel()) return;
    _tasks.Run(TellAfterTheFall(Collect(GetExperienceCollected() - _currentLevelExperience + LevelWorth())));
}

/// The blast has its moment first; the fight then slows down towards the choice.
Task<> CampaignPerkExperienceService::TellAfterTheFall(int levelsGained) {
    co_await Seconds(FallSeconds);
    Tell(levelsGained);
}

int CampaignPerkExperienceService::Collect(double experience) {
    _progress.SetExperienceCollected(experience);
    const int bucket = _progress.GetInitialHighestLevel() - _progress.GetStartLevel();
    const int before = GetPlayerLevel();
    int gained = 0;
    for (;; gained++) {
        const double required = _config.GetPerkExperienceRequired(bucket, before + gained + 1);
        if (required <= 0 || required > experience) break;
    }
    if (gained > 0) {
        _progress.SetPlayerLevel(before + gained);
        IncreasePendingLevels(gained);
    }
    return gained;
}

void CampaignPerkExperienceService::Tell(int levelsGained) {
    if (levelsGained > 0) _events.PlayerLevelsGained.Raise(levelsGained);
    _events.ExperienceGained.Raise(GetExperienceCollected());
}

/// For all runs, also those in which nothing gives experience.
void InstallExperienceTable(Container& container) {
    ConfigAssetHelper::InstallConfig<CampaignPerkExperienceConfig>(container);
    container
        .BindFactory<CampaignPerkExperienceConfig>([](Container& c) {
            return new CampaignPerkExperienceConfig(c.Get<ConfigReference<CampaignPerkExperienceConfig>>().Value());
        })
        .As<IPerkExperienceConfig>();
}
void InstallExperience(Container& container) {
    InstallExperienceTable(container);
    container.Bind<CampaignPerkExperienceService>().As<IPerkExperienceService>();
}
