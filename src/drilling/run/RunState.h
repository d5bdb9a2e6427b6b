#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "ui/popups/PopupParameters.h"

// A run is a chain of levels of one planet, and each level is a scene of its own. This is what the levels hand on.

/// The run as it stands. It lives from the start of the program; what must outlive that is saved between levels.
class ILevelProgressionRepository {
public:
    using Counters = OrderedMap<std::string, double>;
    void SetCurrentPlanetLevel(int level) { _run.currentPlanetLevel = level; }
    int GetCurrentPlanetLevel() const { return _run.currentPlanetLevel; }
    /// So many levels below the furthest one does the next run of the rift begin; 0 for none. A reset keeps it.
    void SetHeadStartLevelOffset(int level) { _headStartLevel = level; }
    int GetHeadStartLevelOffset() const { return _headStartLevel; }
    /// What the run has brought, by currency.
    void AddLevelResourceCount(const std::string& type, double amount) { _run.resources[type] += amount; }
    const Counters& GetLevelResourceCounters() const { return _run.resources; }
    void SetLevelResourceCounters(Counters counters) { _run.resources = std::move(counters); }
    void ResetAll() { _run = {}; }
    /// False until a run is prepared, and again after its end.
    void SetUnderWay(bool isUnderWay) { _run.isUnderWay = isUnderWay; }
    bool IsUnderWay() const { return _run.isUnderWay; }
    /// 0: a full one.
    void SetLastLevelShipHealthRatio(double healthRatio) { _run.shipHealthRatio = healthRatio; }
    double GetLastLevelShipHealthRatio() const { return _run.shipHealthRatio; }
    /// The furthest level of the planet when the run began.
    void SetInitialHighestLevel(int level) { _run.initialHighestLevel = level; }
    int GetInitialHighestLevel() const { return _run.initialHighestLevel; }
    void SetInitialUnlockedNextPlanet(bool unlocked) { _run.initialUnlockedNextPlanet = unlocked; }
    bool GetInitialUnlockedNextPlanet() const { return _run.initialUnlockedNextPlanet; }
    void SetExperienceCollected(double experience) { _run.experienceCollected = experience; }
    double GetExperienceCollected() const { return _run.experienceCollected; }
    /// Perk levels gained.
    void SetPlayerLevel(int level) { _run.playerLevel = level; }
    int GetPlayerLevel() const { return _run.playerLevel; }
    void SetStartLevel(int level) { _run.startLevel = level; }
    int GetStartLevel() const { return _run.startLevel; }
    void SetTimePlayed(float timePlayed) { _run.timePlayed = timePlayed; }
    float GetTimePlayed() const { return _run.timePlayed; }

private:
    struct Run {
        Counters resources;
        int currentPlanetLevel = 0, initialHighestLevel = 0, startLevel = 0, playerLevel = 0;
        double experienceCollected = 0, shipHealthRatio = 0;
        bool initialUnlockedNextPlanet = false, isUnderWay = false;
        float timePlayed = 0;
    } _run;
    int _headStartLevel = 0;
};

/// What happens in a level. Each scene has its own.
class LevelProgressionEvents {
public:
    /// The doubled haul was taken or declined.
    Subject<> OnDoubleResourceHide;
    /// True: the run is new.
    Subject<bool> OnLevelStart;
    Subject<> OnLevelFinished;
    Subject<> OnPlanetCompleted;
    Subject<> OnMatchFinished;
    /// Nothing can save the ship any more.
    Subject<> OnShipLost;
};

/// Leads a run from level to level.
class ILevelProgressionService {
public:
    using Counters = ILevelProgressionRepository::Counters;
    virtual ~ILevelProgressionService() = default;
    virtual bool IsNewMatch() const = 0;
    /// From 0.
    virtual int GetCurrentLevel() const = 0;
    virtual int GetInitialHighestLevel() const = 0;
    virtual void PrepareNewMatch() = 0;
    virtual void PrepareNextLevel() = 0;
    virtual void FinishMatch() = 0;
    /// Loads the present level's scene.
    virtual void GoToLevel() = 0;
    virtual void GoToModeMenu() = 0;
    /// What the player now owns of all that the run has brought.
    virtual Counters GetTotalResourceCounters() const = 0;
    virtual void Revive() = 0;
    virtual double GetLastShipHealthRatio() const = 0;
    virtual void Heal() = 0;
    virtual bool HasUnlockedNewPlanet() const = 0;
    virtual const Counters& GetLevelResourceCounters() const = 0;
    virtual bool IsLastLevel() const = 0;
    /// False while the player is not playing.
    virtual void SetPlayingTimerState(bool state) = 0;
};

/// For the screen at the end of a run.
struct GameFinishPopupParameters : PopupParameters {
    explicit GameFinishPopupParameters(bool gameWon) : GameWon(gameWon) {}
    const bool GameWon;
};
