#pragma once
#include "app/pools/Pools.h"
#include "combat/enemies/EnemyView.h"
#include "combat/enemies/Pathfinding.h"

class Body;
class Streak;
struct Contact;

ENUM(EnemyState, Idle, Roaming, Chasing, Aiming, Shooting)

/// Follows the tunnels to the ship, and strolls about while there is no way. One with a body is pushed along and keeps
/// its distance from others; one without is put from place to place.
class MovingEnemyView : public EnemyView {
public:
    static constexpr float PhysicsMovementMultiplier = 500, PhysicsSeparatorMultiplier = 650;
    void Pause(bool pause) override { _isPaused = pause; }
    EnemyState GetState() const { return _state; }
    void OnUpdate() override;

protected:
    void Prepare() override;
    void OnTeleported() override;
    virtual void Chase() = 0;
    virtual void Aim() {}
    virtual void Shoot() {}

    void FetchPath();
    /// Turns towards it, a part of the way in each frame.
    void Face(Vec2 point);
    void FaceAlongPath();
    /// One frame's way towards the point; true once it is there.
    bool MoveTo(Vec2 point);

    Path _path;
    EnemyState _state = EnemyState::Idle;
    bool _isPaused = false;
    float _speed = 2;
    Body* _rigidbody = nullptr;

private:
    void TryFindPathToShip();
    void KeepApart(const Contact& contact);
    Vec2 _roamingTarget;
    bool _wasBlocked = false;
    Streak* _trail = nullptr;
    Subscription _apart;
};

/// Bites whatever ship it touches for long enough, once for each touch. A kamikaze dies of it.
class EnemyMelee : public MovingEnemyView {
public:
    float contactDelay = 0.005f;  // seconds; whoever gets away in time is not bitten
    FIELDS(contactDelay)
    void Die() override;
    void OnUpdate() override;

protected:
    void Prepare() override;
    void Chase() override;

private:
    void Touch(const Contact& contact);
    void Bite(Ref<Object> ship);
    bool _isAttacking = false;
    double _touchedAt = 0;  // game time
    Subscription _attack;
    Subscriptions _touches;
};

/// Flies straight on and hurts only ships.
class EnemyProjectile : public PoolObject {
public:
    static constexpr float FlightTime = 5;  // seconds
    NEEDS(_clock)
    void Init(Vec2 startPosition, Vec2 target, float bulletSpeed);
    /// Forgotten when it goes back to its pool.
    std::function<void()> OnProjectileHit;

    void OnCreated() override;
    void OnUpdate() override;
    void Deactivate() override { OnProjectileHit = nullptr; }

private:
    Clock* _clock = nullptr;
    Vec2 _velocity;
    float _left = 0;
    Subscription _touches;
};

/// Stops at a distance, takes aim and shoots. It shows how long that will take.
class EnemyRanged : public MovingEnemyView {
public:
    std::string projectile = "EnemyShot";
    float bulletSpeed = 20;
    FIELDS(projectile, bulletSpeed)
    void Die() override;
    void OnUpdate() override;

protected:
    void Prepare() override;
    void Chase() override;
    void Aim() override;
    void Shoot() override;

private:
    bool IsShooting() const;
    void Fire(Vec2 target);
    void OnProjectileHit();
    void ShowCharge();
    double _aimTimePassed = 0;
    double _reloadedAt = 0;  // game time
};
void RegisterMovingEnemies();
