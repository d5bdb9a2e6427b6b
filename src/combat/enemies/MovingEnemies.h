#pragma once
#include "app/pools/Pools.h"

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

void RegisterMovingEnemies();
