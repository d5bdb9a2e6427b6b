#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "ui/popups/PopupParameters.h"

// A run is a chain of levels of one planet, and each level is a scene of its own. This is what the levels hand on.

/// The run as it stands. It lives from the start of the program; what must outlive that is saved between levels.
class ILevelProgressionRepository {
public:
    using Counters = OrderedMap<std::string, double>;
    virtual ~ILevelProgressionRepository() = default;
    virtual void SetCurrentPlanetLevel(int level) = 0;
    virtual int GetCurrentPlanetLevel() const = 0;
    /// So many levels below the furthest one does the next run of the rift begin; 0 for none. A reset keeps it.
    virtual void SetHeadStartLevelOffset(int level) = 0;
    virtual int GetHeadStartLevelOffset() const = 0;
    /// What the run has brought, by currency.
    virtual void AddLevelResourceCount(const std::string& type, double amount) = 0;
    virtual const Counters& GetLevelResourceCounters() const = 0;
    virtual void SetLevelResourceCounters(Counters counters) = 0;
    virtual void ResetAll() = 0;
    /// False until a run is prepared, and again after its end.
    virtual void SetUnderWay(bool isUnderWay) = 0;
    virtual bool IsUnderWay() const = 0;
    /// 0: a full one.
    virtual void SetLastLevelShipHealthRatio(double healthRatio) = 0;
    virtual double GetLastLevelShipHealthRatio() const = 0;
    /// The furthest level of the planet when the run began.
    virtual void SetInitialHighestLevel(int level) = 0;
    virtual int GetInitialHighestLevel() const = 0;
    virtual void SetInitialUnlockedNextPlanet(bool unlocked) = 0;
    virtual bool GetInitialUnlockedNextPlanet() const = 0;
    virtual void SetExperienceCollected(double experience) = 0;
    virtual double GetExperienceCollected() const = 0;
    /// Perk levels gained.
    virtual void SetPlayerLevel(int level) = 0;
    virtual int GetPlayerLevel() const = 0;
    virtual void SetStartLevel(int level) = 0;
    virtual int GetStartLevel() const = 0;
    virtual void SetTimePlayed(float timePlayed) = 0;
    virtual float GetTimePlayed() const = 0;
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
