#pragma once
#include "engine/core/Task.h"
#include "modes/holdout/Waves.h"
#include "persistence/records/Events.h"

class FightEvents;
class PlayerShip;
class SurvivalModeRepository;
struct ShipDiedEvent;

/// A run in the open field: wave after wave, until the ship is lost. What dies pays at once. Each wave that is done
/// reaches the disk with the run as it stands, and an interrupted run goes on with the next one.
class SurvivalGameplayService {
public:
    static constexpr int Order = 1;  // once perks can be offered
    explicit SurvivalGameplayService(Container& services);
    void Initialize();
    void Dispose();

    /// The one in progress, from 0; between two waves the next one.
    int GetCurrentWave() const { return _wave; }
    /// Before this run.
    int GetBestBefore() const { return _bestBefore; }
    double GetResourceGathered() const { return _gathered; }
    bool IsOver() const { return _isOver; }

private:
    void BeginRun();
    void TakeUpRun(const SurvivalRunSave& run);
    Task<> Play();
    /// The weapons, for as long as the ship flies.
    void Recharge();
    void CountDeath(const Object& dead);
    void FinishWave();
    SurvivalRunSave GetRun() const;
    void ReportBegin() const;

    void LoseShip(const ShipDiedEvent& died);
    Task<> OfferRevive();
    void Revive();
    void FinishMatch();
    Task<> ShowResult();

    Container& _services;
    SurvivalGameplayEvents& _events;
    FightEvents& _fight;
    SurvivalModeRepository& _progress;
    const WavesConfiguration& _table;
    const SurvivalModeBaseConfig& _config;
    PlayerShip* _ship = nullptr;
    int _wave = 0, _bestBefore = 0;
    int _enemiesKilled = 0;  // in this wave
    bool _isWaveOn = false;  // deaths count
    double _income = 1, _gathered = 0;
    bool _isOver = false;
    std::optional<SurvivalRunSave> _lostRun;  // what a revive brings back, while the ship is lost
    Subscriptions _heard;
    Subscription _recharge;
    Task<> _waves;
    Tasks _tasks;
};
