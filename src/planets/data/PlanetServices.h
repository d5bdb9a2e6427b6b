#pragma once
#include "app/config/ConfigReference.h"
#include "engine/scene/Object.h"
#include "persistence/SaveDictionary.h"
#include "planets/data/PlanetData.h"

class ICommandApplier;

struct GameMode;
struct PlanetModeSave;
struct PlanetsSave;

/// An interrupted run, as it goes on.
struct CampaignRunProgressData {
    bool IsInProgress = false;
    ::Mode Mode = ::Mode::Normal;
    int PlanetId = 0, Level = 0, StartLevel = 0, PlayerLevel = 0, PreviousMaxLevelReached = 0, RevivesUsed = 0;
    double HealthPercent = 0, Exp = 0;
    std::vector<int> Perks;  // numbers of PerkType, in order of activation
    OrderedMap<std::string, double> ActivePerksCounter, LevelResourceCounters;
    float TimePlayed = 0;
    int PerkRerollsUsed = 0;
    bool operator==(const CampaignRunProgressData&) const = default;
};

/// The counters of a run as the save keeps them.
SaveDictionary<std::string, double> ToSaved(const OrderedMap<std::string, double>& map);
OrderedMap<std::string, double> FromSaved(const std::optional<SaveDictionary<std::string, double>>& saved);

/// How far the player has come in one mode.
class IPlanetRepository {
public:
    virtual ~IPlanetRepository() = default;
    virtual void SetMaxLevelReached(int planetId, int level) = 0;
    virtual int GetMaxLevelReached(int planetId) const = 0;
    virtual int GetSelectedPlanetId() const = 0;
    virtual void SetSelectedPlanetId(int planetId) = 0;
    virtual void SetLastUnlockedPlanet(int planetId) = 0;
    virtual int GetLastUnlockedPlanet() const = 0;
    virtual int GetMaxLayerReached(int planetId) const = 0;
    virtual void SetMaxLayerReached(int planetId, int layer) = 0;
    virtual void SetUnlockedPlanetIntroduced(int planetId) = 0;
    virtual bool GetUnlockedPlanetIntroduced(int planetId) const = 0;
    virtual bool HasLayerData(int planetId) const = 0;
    virtual int GetTotalUniqueCoresDestroyed() const = 0;
    virtual void SetDeathCountSinceUniqueCoreDestroyed(int deaths) = 0;
    virtual int GetDeathCountSinceUniqueCoreDestroyed() const = 0;
    /// `run.Level` is the level at which it goes on.
    virtual void StartCampaignRun(const CampaignRunProgressData& run) = 0;
    virtual void ClearCampaignRun() = 0;
    virtual CampaignRunProgressData GetCampaignRunProgress() const = 0;
    virtual void SavePlanetMilestoneData(int planetId, std::vector<int> states) = 0;
    virtual std::vector<int> GetPlanetMilestoneData(int planetId) const = 0;
    /// Kept only if it is better than the last.
    virtual void SetBestTime(int planetId, int seconds) = 0;
    virtual int GetBestTime(int planetId) const = 0;
};

class PlanetRepositoryAbstract : public IPlanetRepository {
public:
    void SetMaxLevelReached(int planetId, int level) override;
    int GetMaxLevelReached(int planetId) const override;
    int GetSelectedPlanetId() const override;
    void SetSelectedPlanetId(int planetId) override;
    void SetLastUnlockedPlanet(int planetId) override;
    int GetLastUnlockedPlanet() const override;
    int GetMaxLayerReached(int planetId) const override;
    void SetMaxLayerReached(int planetId, int layer) override;
    void SetUnlockedPlanetIntroduced(int planetId) override;
    bool GetUnlockedPlanetIntroduced(int planetId) const override;
    bool HasLayerData(int planetId) const override;
    int GetTotalUniqueCoresDestroyed() const override;
    void SetDeathCountSinceUniqueCoreDestroyed(int deaths) override;
    int GetDeathCountSinceUniqueCoreDestroyed() const override;
    void StartCampaignRun(const CampaignRunProgressData& run) override;
    void ClearCampaignRun() override;
    CampaignRunProgressData GetCampaignRunProgress() const override;
    void SavePlanetMilestoneData(int planetId, std::vector<int> states) override;
    std::vector<int> GetPlanetMilestoneData(int planetId) const override;
    void SetBestTime(int planetId, int seconds) override;
    int GetBestTime(int planetId) const override;
    Mode GetSelectedMode() const;
    void SetSelectedMode(Mode mode);

protected:
    PlanetRepositoryAbstract(ICommandApplier& save, bool isHard) : _save(save), _isHard(isHard) {}

private:
    const PlanetModeSave& Own() const;
    template <class F>
    void ChangeOwn(F change);
    ICommandApplier& _save;
    bool _isHard;
};
class PlanetRepository : public PlanetRepositoryAbstract {
public:
    explicit PlanetRepository(ICommandApplier& save) : PlanetRepositoryAbstract(save, false) {}
};
class PlanetHardRepository : public PlanetRepositoryAbstract {
public:
    explicit PlanetHardRepository(ICommandApplier& save) : PlanetRepositoryAbstract(save, true) {}
};

struct CoreDestroyedEvent {
    bool NewPlanetUnlocked = false;
};
class IPlanetEvents {
public:
    virtual ~IPlanetEvents() = default;
    virtual Subject<CoreDestroyedEvent>& OnCoreDestroyed() { return _coreDestroyed; }
    virtual Subject<int>& OnPlanetUnlocked() { return _unlocked; }
    virtual Subject<int>& OnPlanetSelected() { return _selected; }

private:
    Subject<CoreDestroyedEvent> _coreDestroyed;
    Subject<int> _unlocked, _selected;
};
class PlanetEvents : public IPlanetEvents {};
class PlanetHardEvents : public IPlanetEvents {};

/// What there is to know of the planets of a mode. "Selected" is the planet that the player has chosen.
class IPlanetService {
public:
    virtual ~IPlanetService() = default;
    virtual const PlanetMap& Planets() const = 0;
    virtual IPlanetRepository& GetPlanetRepository() = 0;
    const IPlanetRepository& GetPlanetRepository() const {
        return const_cast<IPlanetService*>(this)->GetPlanetRepository();
    }
    virtual IPlanetEvents& Events() = 0;
    virtual const PlanetViewConfig& GetPlanetViewConfig() const = 0;

    const PlanetViewData& GetSelectedPlanetViewData() const {
        return GetPlanetViewConfig().GetPlanetData(GetSelectedPlanetId());
    }
    int GetSelectedPlanetId() const { return GetPlanetRepository().GetSelectedPlanetId(); }
    void SetSelectedPlanet(int planetId);
    int GetPlanetMaxLevelReached(int planetId) const { return GetPlanetRepository().GetMaxLevelReached(planetId); }
    int GetSelectedPlanetMaxLevelReached() const { return GetPlanetMaxLevelReached(GetSelectedPlanetId()); }
    /// A new furthest level begins at its outermost ring, and forgets the deaths on the way to it.
    void SetPlanetMaxLevelReached(int planetId, int level);
    /// The index of its last level.
    int GetMaxPlanetLevel(int planetId) const { return GetPlanet(planetId).LevelHealthData.GetMaxLevel(); }
    int GetSelectedMaxPlanetLevel() const { return GetMaxPlanetLevel(GetSelectedPlanetId()); }
    bool IsPlanetCompleted(int planetId) const {
        return GetMaxPlanetLevel(planetId) < GetPlanetMaxLevelReached(planetId);
    }
    virtual int GetSelectedPlanetStartLevel() const { return 0; }

    bool HasUnlockedPlanet(int planetId) const;
    int GetUnlockLevel(int planetId) const;
    bool HasPlayedPlanet(int planetId) const { return GetPlanetRepository().HasLayerData(planetId); }
    int GetLastSessionUnlockedPlanet() const { return GetPlanetRepository().GetLastUnlockedPlanet(); }
    void SetLastSessionUnlockedPlanet(int planetId) { GetPlanetRepository().SetLastUnlockedPlanet(planetId); }
    /// Announces the next planet once it is open.
    void TryToIntroduceNewPlanet(int planetId);
    int GetMaxLayerReached(int planetId) const { return GetPlanetRepository().GetMaxLayerReached(planetId); }
    void SetMaxLayerReached(int planetId, int layer);
    void OnGameOver();

    const PlanetData& GetPlanet(int planetId) const;
    const std::vector<LayerData>& GetPlanetLayerData(int planetId) const { return GetPlanet(planetId).LayersData; }
    const std::vector<LayerData>& GetSelectedPlanetLayerData() const {
        return GetPlanetLayerData(GetSelectedPlanetId());
    }
    const std::vector<ResourceHealthData>& GetSelectedPlanetLevelData(int level) const {
        return GetPlanet(GetSelectedPlanetId()).LevelHealthData.GetPlanetLevelHealth(level);
    }
    const CoreData& GetSelectedPlanetCoreData(int level) const;
    const PlanetEnemiesData* GetPlanetEnemiesData(int planetId, int level) const;
    std::vector<ResourceType> GetPlanetResources(int planetId) const;
    /// Where a resource is dug best: the first open planet that is not done, else the last one that is; −1 for none.
    int GetLastUnlockedPlanetIdFromResource(std::string_view resource) const;
    const OrderedMap<PlanetProperties, double>& GetPlanetProperties(int planetId) const {
        return GetPlanet(planetId).PropertiesData;
    }
    const OrderedMap<PlanetProperties, double>& GetSelectedPlanetProperties() const {
        return GetPlanetProperties(GetSelectedPlanetId());
    }
    PlanetType GetPlanetType(int planetId) const { return GetPlanet(planetId).Type; }
    PlanetType GetSelectedPlanetType() const { return GetPlanetType(GetSelectedPlanetId()); }
    /// One of the seven blueprints.
    static ResourceType GetRandomCoreResource(Random& random);
    /// A save may know planets and levels that these tables do not: a run there is over, and the first planet is selected.
    void ForgetUnknownPlanets();
};

/// One mode, over its own tables, progress, looks and events.
template <class Repository, class EventsType, class Views>
class PlanetModeAbstractService : public IPlanetService {
public:
    const PlanetMap& Planets() const override { return _planets; }
    IPlanetRepository& GetPlanetRepository() override { return _repository; }
    IPlanetEvents& Events() override { return _events; }
    const PlanetViewConfig& GetPlanetViewConfig() const override { return _views.Value(); }

protected:
    PlanetModeAbstractService(ConfigReference<Views>& views, Repository& repository, EventsType& events)
        : _views(views), _repository(repository), _events(events) {}
    PlanetMap _planets;

private:
    ConfigReference<Views>& _views;
    Repository& _repository;
    EventsType& _events;
};
class PlanetNormalService : public PlanetModeAbstractService<PlanetRepository, PlanetEvents, PlanetViewConfig> {
public:
    PlanetNormalService(ConfigReference<PlanetViewConfig>& views, PlanetConfigurationAsset& tables,
                        PlanetRepository& repository, PlanetEvents& events)
        : PlanetModeAbstractService(views, repository, events), _tables(tables) {}
    void Initialize() {
        _planets = _tables.LoadPlanetData();
        ForgetUnknownPlanets();
    }

private:
    PlanetConfigurationAsset& _tables;
};
class PlanetHardService
    : public PlanetModeAbstractService<PlanetHardRepository, PlanetHardEvents, HardPlanetViewConfig> {
public:
    PlanetHardService(ConfigReference<HardPlanetViewConfig>& views, PlanetConfigurationAsset& tables,
                      PlanetHardRepository& repository, PlanetHardEvents& events)
        : PlanetModeAbstractService(views, repository, events), _tables(tables) {}
    void Initialize() {
        _planets = _tables.LoadHardPlanetData();
        ForgetUnknownPlanets();
    }

private:
    PlanetConfigurationAsset& _tables;
};

/// Answers for the mode that the player has chosen.
class IPlanetModeService : public IPlanetService {
public:
    virtual Mode GetCurrentMode() const = 0;
    /// The saved run, if it waits on the selected planet in the present mode.
    std::optional<CampaignRunProgressData> GetWaitingRun() const;
};
/// The streams of the present mode, asked anew at each access.
class IPlanetModeEvents : public IPlanetEvents {};

class PlanetModeEvents : public IPlanetModeEvents {
public:
    PlanetModeEvents(PlanetEvents& normal, PlanetHardEvents& hard, PlanetRepository& repository)
        : _normal(normal), _hard(hard), _repository(repository) {}
    Subject<CoreDestroyedEvent>& OnCoreDestroyed() override { return Now().OnCoreDestroyed(); }
    Subject<int>& OnPlanetUnlocked() override { return Now().OnPlanetUnlocked(); }
    Subject<int>& OnPlanetSelected() override { return Now().OnPlanetSelected(); }
    Subject<Mode> OnModeChanged;

private:
    IPlanetEvents& Now();
    PlanetEvents& _normal;
    PlanetHardEvents& _hard;
    PlanetRepository& _repository;
};
class PlanetModeService : public IPlanetModeService {
public:
    PlanetModeService(PlanetNormalService& normal, PlanetHardService& hard, PlanetRepository& repository,
                      PlanetModeEvents& events)
        : _normal(normal), _hard(hard), _repository(repository), _events(events) {}
    const PlanetMap& Planets() const override { return Now().Planets(); }
    IPlanetRepository& GetPlanetRepository() override { return Now().GetPlanetRepository(); }
    IPlanetEvents& Events() override { return Now().Events(); }
    const PlanetViewConfig& GetPlanetViewConfig() const override { return Now().GetPlanetViewConfig(); }
    Mode GetCurrentMode() const override { return _repository.GetSelectedMode(); }
    void SelectMode(Mode mode);
    /// The planets of one mode, whichever the player has chosen.
    IPlanetService& Of(Mode mode) const;

private:
    IPlanetService& Now() const { return Of(GetCurrentMode()); }
    PlanetNormalService& _normal;
    PlanetHardService& _hard;
    PlanetRepository& _repository;
    PlanetModeEvents& _events;
};

/// Parts of a level that only the hard mode has.
class HardModeObjectActivator : public Component {
public:
    NEEDS(_mode)
    void OnCreated() override;

private:
    const GameMode* _mode = nullptr;
};

void InstallPlanets(Container& container);

void RegisterHardMode();
void RegisterPlanetConditions();
