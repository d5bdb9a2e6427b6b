#pragma once
#include "combat/ship/ShipEvents.h"
#include "drilling/run/RunState.h"
#include "planets/data/PlanetServices.h"

class AnalyticsEventsSender;
class Clock;
class FightEvents;
class GameSceneHelper;
class IGameplayPerkRerollService;
class ILoadingScreenEvents;
class IPerksRepository;
class IPlayerWalletEvents;
class IPowerSourceBreakdownService;
class IQuestCountersEvents;
class IResourceHarvestService;
class IShipStatsProxy;
class PlayerWalletService;
class PopupService;
class ShipService;
struct GameMode;

/// What the run driver reports, and to whom.
struct RunReports {
    RunReports(AnalyticsEventsSender& analytics, IQuestCountersEvents& quests, const GameMode& mode,
               IShipStatsProxy& ship, IPowerSourceBreakdownService& power)
        : analytics(analytics), quests(quests), mode(mode), ship(ship), power(power) {}
    AnalyticsEventsSender& analytics;
    IQuestCountersEvents& quests;
    const GameMode& mode;
    IShipStatsProxy& ship;
    IPowerSourceBreakdownService& power;
};
/// What a run hands on from level to level.
struct RunMemory {
    RunMemory(ILevelProgressionRepository& progress, IPerksRepository& perks, IGameplayPerkRerollService& rerolls,
              IReviveService& revives)
        : progress(progress), perks(perks), rerolls(rerolls), revives(revives) {}
    ILevelProgressionRepository& progress;
    IPerksRepository& perks;
    IGameplayPerkRerollService& rerolls;
    IReviveService& revives;
};

/// The spine of a run: begins it or takes it up again, counts what it brings, goes to the next level when a core
/// breaks, and ends it with the ship or with the planet's last core, whichever comes first.
class LevelProgressionService : public ILevelProgressionService {
public:
    static constexpr int Order = 0;  // after the ship's totals
    static constexpr int ReviveUnlockDeaths = 5;
    static constexpr double NextLevelDelay = 3, GameOverDelay = 2;  // seconds of game time
    LevelProgressionService(PlayerWalletService& wallet, IPlayerWalletEvents& walletEvents, IPlanetModeService& planets,
                            IPlanetModeEvents& planetEvents, ShipService& ship, IShipGameEvents& shipEvents,
                            RunMemory& memory, ILevelProgressionEvents& events, FightEvents& fight,
                            ILoadingScreenEvents& loading, GameSceneHelper& scenes, PopupService& popups,
                            IResourceHarvestService& harvest, RunReports& reports)
        : _wallet(wallet),
          _walletEvents(walletEvents),
          _planets(planets),
          _planetEvents(planetEvents),
          _ship(ship),
          _shipEvents(shipEvents),
          _memory(memory),
          _progress(memory.progress),
          _events(events),
          _fight(fight),
          _loading(loading),
          _scenes(scenes),
          _popups(popups),
          _harvest(harvest),
          _reports(reports) {}
    void Initialize();
    void Dispose();

    bool IsNewMatch() const override { return GetCurrentLevel() == 0; }
    int GetCurrentLevel() const override { return _progress.GetCurrentPlanetLevel(); }
    int GetInitialHighestLevel() const override { return _progress.GetInitialHighestLevel(); }
    void PrepareNewMatch() override;
    void PrepareNextLevel() override;
    void FinishMatch() override;
    void GoToLevel() override;
    void GoToModeMenu() override;
    Counters GetTotalResourceCounters() const override;
    void Revive() override;
    double GetLastShipHealthRatio() const override { return _progress.GetLastLevelShipHealthRatio(); }
    void Heal() override;
    bool HasUnlockedNewPlanet() const override;
    const Counters& GetLevelResourceCounters() const override { return _progress.GetLevelResourceCounters(); }
    bool IsLastLevel() const override;
    void SetPlayingTimerState(bool state) override { _playingTimerState = state; }

private:
    void RestoreMatch(const CampaignRunProgressData& run);
    /// An event that starts further on pays what was skipped.
    int GetStartLevel(int headStart, int highestLevel) const;
    void GiveResourcesFromSkippedLevels(int startLevel);
    void StartPlayingTimer();

    void OnLevelComplete();
    void OnLastLevelComplete();
    Task<> GoOn();
    Task<> ShowWon();
    void OnGameOver(const ShipDiedEvent& died);
    Task<> EndOrOfferRevive();
    bool CanOfferRevive() const;
    void OnReviveDeclined();
    void Lose();
    std::optional<CampaignRunProgressData> EndSavedRun();
    void SaveRunProgress();

    int PlanetId() const;
    void ReportPlanetStarted() const;
    void ReportPlanetDestroyed() const;

    PlayerWalletService& _wallet;
    IPlayerWalletEvents& _walletEvents;
    IPlanetModeService& _planets;
    IPlanetModeEvents& _planetEvents;
    ShipService& _ship;
    IShipGameEvents& _shipEvents;
    RunMemory& _memory;
    ILevelProgressionRepository& _progress;
    ILevelProgressionEvents& _events;
    FightEvents& _fight;
    ILoadingScreenEvents& _loading;
    GameSceneHelper& _scenes;
    PopupService& _popups;
    IResourceHarvestService& _harvest;
    RunReports& _reports;
    IPlanetRepository* _planetRepository = nullptr;  // of the mode that the run began in
    bool _playingTimerState = true;
    bool _isCoreBroken = false, _isLost = false;
    std::optional<ShipDiedEvent> _death;              // until a revive
    std::optional<CampaignRunProgressData> _lostRun;  // what was saved of it, until then
    Subscription _playTimer;
    Subscriptions _subscriptions;
    Tasks _tasks;
};
