#pragma once
#include "app/config/ConfigLoader.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"

class ILevelProgressionRepository;
class ILevelProgressionService;
class IPerksRepository;
class IResourceHarvestEvents;
class IShipStatsProxy;

// Stones and cores give experience, and experience gives a choice of perks.

class IPerkExperienceEvents {
public:
    /// So many at once.
    Subject<int> PlayerLevelsGained;
    /// With all that the run has collected.
    Subject<double> ExperienceGained;
};
using PerkExperienceEvents = IPerkExperienceEvents;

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
class WrapperCampaignPerkExperienceConfig : public IPerkExperienceConfig {
public:
    explicit WrapperCampaignPerkExperienceConfig(ConfigReference<CampaignPerkExperienceConfig>& config)
        : _config(config) {}
    double GetPlanetTotalExperience(int level) const override { return _config->GetPlanetTotalExperience(level); }
    double GetPerkExperienceRequired(int maxLevelReached, int perkNumber) const override {
        return _config->GetPerkExperienceRequired(maxLevelReached, perkNumber);
    }
    int GetMaxPlanetCap() const override { return _config->GetMaxPlanetCap(); }

private:
    ConfigReference<CampaignPerkExperienceConfig>& _config;
};

/// Every level is worth the same to everybody: stones pay it in parts, and the core pays what is left of it.
class CampaignPerkExperienceService : public IPerkExperienceService {
public:
    static constexpr int Order = 1;  // after the run has begun
    CampaignPerkExperienceService(IPerkExperienceConfig& config, IPerkExperienceEvents& events,
                                  ILevelProgressionRepository& progress, ILevelProgressionService& run,
                                  IPerksRepository& perks, IResourceHarvestEvents& harvest, IShipStatsProxy& ship)
        : _config(config),
          _events(events),
          _progress(progress),
          _run(run),
          _perks(perks),
          _harvest(harvest),
          _ship(ship) {}
    void Initialize();
    void Dispose() { _subscriptions.Dispose(); }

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
    void Collect(double experience);
    IPerkExperienceConfig& _config;
    IPerkExperienceEvents& _events;
    ILevelProgressionRepository& _progress;
    ILevelProgressionService& _run;
    IPerksRepository& _perks;
    IResourceHarvestEvents& _harvest;
    IShipStatsProxy& _ship;
    double _totalResourceCount = 0, _currentLevelExperience = 0;
    int64_t _destroyedResourceCount = 0;  // since the last gathering
    Subscriptions _subscriptions;
};
