#pragma once
#include "combat/enemies/Enemy.h"
#include "combat/perks/PerkHandlers.h"
#include "combat/ship/Hits.h"
#include "engine/scene/Object.h"

class AnalyticsEventsSender;
class Clock;
class EnemyHealthBar;
class EnemyLook;
class EnemyView;
class GravityService;
class IPathfinding;
class IPerkHandlerEvents;
class IShipView;
class IVfxEvents;
class PoolService;
class Random;
class ShipService;
class Templates;
struct GameMode;
struct ShowVfxEvent;

/// Makes the enemies of a mode and counts them. Hives ask it for more.
class IEnemiesController {
public:
    virtual ~IEnemiesController() = default;
    /// It leaves the fight, and its place is free.
    virtual void DespawnEnemy(EnemyView& enemyView) = 0;
    virtual bool CanSpawnMoreUnits() = 0;
    /// Nothing happens when there is no room.
    virtual void SpawnEnemy(const std::string& id, Vec2 position) = 0;
};

/// What enemies need of the scene they live in: container.Make<EnemySurroundings>(). Their controller keeps it.
struct EnemySurroundings {
    Container& services;
    IVfxEvents& vfx;
    AnalyticsEventsSender& analytics;
    ShipService& ships;
    PoolService& pools;
    IShipDamageResolver& damage;
    IPerkHandlerEvents& hooks;
    GravityService& gravity;
    const GameMode& mode;
    Templates& templates;
    Random& random;
    Clock& clock;
};

/// Everything that lives in the rings and has health. Its nose points along the x axis; its collider is a trigger of
/// the same object, tagged "Enemy".
class EnemyView : public Component, public IEnemyPerkHandler {
public:
    /// Right after it was made and placed. With `registerDespawn` it tells the controller when it dies.
    void Initialize(const EnemyStats& stats, double statsMultiplier, double healthMultiplier, bool registerDespawn,
                    IEnemiesController& controller, IPathfinding& pathfinding, EnemySurroundings& surroundings);
    /// Null before that.
    ::Enemy* GetEnemy() const { return _enemy.get(); }
    Vec2 GetPosition() const { return Owner().WorldPosition(); }
    void Teleport(Vec2 position);

    virtual void Die() = 0;
    virtual void Pause(bool pause) = 0;

    // no perk asks for any of these yet
    void ApplySpawnRateMultiplier(Stat<double>&) override { Refuse(); }
    void RemoveSpawnRateMultiplier(Stat<double>&) override { Refuse(); }
    void ApplyMovementSpeedBonus(Stat<double>&) override { Refuse(); }
    void RemoveMovementSpeedBonus(Stat<double>&) override { Refuse(); }
    void ApplyTrueDamageMultiplier(Stat<double>&) override { Refuse(); }
    void RemoveTrueDamageMultiplier(Stat<double>&) override { Refuse(); }
    Object& GetViewContainer() override { return Owner(); }

protected:
    virtual void Prepare() {}
    virtual void OnTeleported() {}
    /// Hits this ship, and throws it back the way the enemy looks.
    void HitShip(IShipView& ship);
    void ShowEffect(Subject<ShowVfxEvent>& effect) const;

    EnemySurroundings* _around = nullptr;
    IEnemiesController* _controller = nullptr;
    IPathfinding* _pathfinding = nullptr;
    std::unique_ptr<::Enemy> _enemy;
    EnemyLook* _look = nullptr;

private:
    static void Refuse();
    void OnHealthChanged(double health);
    EntityDamageParameters _damageParameters;
    double _lastHealth = 0;
    bool _registeredDespawn = false;
    Subscription _health;
};
