#pragma once
#include "app/shell/GameMode.h"
#include "combat/bosses/BossHits.h"
#include "combat/bosses/BossView.h"
#include "combat/fight/ShipBuilder.h"
#include "power/stats/ShipStatsProxy.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class FightEvents;
class PopupService;
class ShipGameEvents;

// A fight against one boss, steered by the player. Whoever sends him there knows the boss and what becomes of it; the
// fight itself is the same for all.

/// assets/config/BossFightBaseConfig.json
struct BossFightBaseConfig {
    double PlayerMinDamage = 0.1;             // share of his damage that no defence stops
    double EnemyWeaponDamageReduction = 0.1;  // what weapons do to a boss
    double WeaponChargePerSecond = 10, WeaponChargePerHit = 50;
    int CountdownDuration = 3;
    double FighDuration = 60;  // seconds
    float InitialShipRotation = 90;
    Vec2 InitialShipPosition{0, -7}, InitialBossPosition{0, 5};
    FIELDS(PlayerMinDamage, EnemyWeaponDamageReduction, WeaponChargePerSecond, WeaponChargePerHit, CountdownDuration,
           FighDuration, InitialShipRotation, InitialShipPosition, InitialBossPosition)
    static BossFightBaseConfig Read();
    BossHits::Rules GetRules() const { return {PlayerMinDamage, EnemyWeaponDamageReduction, WeaponChargePerHit}; }
};

/// What sets one kind of boss fight apart.
struct BossFightMode {
    GameMode game;
    StatGroup damageBonus, damageReduction;  // of the player's ship, in percent
    PopupName won, lost;                     // the screens that tell its end
    const char* tips;                        // three texts: this, and 1 to 3; one before each fight
    bool hasMarks = true;                    // on the boss's health; else all damage of the day is counted
    double resultDelay = 3;                  // seconds
};

/// What a boss fight is fought for.
class IBossMatch {
public:
    virtual ~IBossMatch() = default;
    /// Counted from 0.
    virtual int GetLevel() const = 0;
    virtual BossData GetBoss() const = 0;
    virtual BossFightBaseConfig GetSettings() const { return BossFightBaseConfig::Read(); }
    /// Done to it on this day, before the fight.
    virtual double GetDamageBefore() const { return 0; }
    virtual void Begin() {}
    /// Once, in the moment in which the fight is over. What needs no server is on disk when this returns; the screen
    /// that shows it comes later.
    virtual Task<std::shared_ptr<PopupParameters>> End(const Boss& boss) = 0;
};

/// Counts down, lets them fight, and ends it when one of them is lost or the time is up.
class BossFightGameplayService {
public:
    BossFightGameplayService(Container& services, const BossFightMode& mode, IBossMatch& match, ShipBuilder& ships,
                             BossFactory& bosses, FightEvents& fight, ShipGameEvents& ship, PopupService& popups);
    void Initialize();
    BossView& GetBoss() const { return *_boss; }
    const std::string& GetBossId() const { return _bossId; }
    int GetLevel() const { return _match.GetLevel(); }
    int GetCountdown() const { return _countdown; }  // 0 once they fight
    double GetTimeLeft() const { return _timeLeft; }
    bool IsOver() const { return _isOver; }
    /// Its result is on its way to the server.
    bool IsSending() const { return _isSending; }
    double GetDamageOfDay() const { return _damageBefore + _boss->GetBoss().GetTotalDamage(); }
    const BossFightMode& GetMode() const { return _mode; }
    const BossFightBaseConfig& GetConfig() const { return _config; }

private:
    Task<> Play();
    void FinishFight();
    Task<> ShowResult(Task<std::shared_ptr<PopupParameters>> result);
    Container& _services;
    const BossFightMode& _mode;
    IBossMatch& _match;
    ShipBuilder& _ships;
    BossFactory& _bosses;
    FightEvents& _fight;
    ShipGameEvents& _shipEvents;
    PopupService& _popups;
    BossFightBaseConfig _config;
    PlayerShip* _ship = nullptr;
    BossView* _boss = nullptr;
    std::string _bossId;
    int _countdown = 0;
    double _timeLeft = 0, _damageBefore = 0;
    bool _isOver = false, _isSending = false;
    Subscriptions _subscriptions, _clocks;
    Tasks _tasks;
};

/// For the scene of such a fight; its IBossMatch comes beside it.
void InstallBossFight(Container& container, const BossFightMode& mode);

/// By how much a boss's attack and defence grow with the player's ship: a tenth of a ship's damage if that is balanced.
double GetBossMultiplier(const IShipStatsProxy& stats);
