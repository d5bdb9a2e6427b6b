#pragma once
#include "combat/weapons/Projectile.h"
#include "engine/core/Task.h"

class Clock;
class Random;

/// How an attack shoots across a cone. Its template says it by one of the three records below.
class IShootingPatterData {
public:
    virtual ~IShootingPatterData() = default;
};
/// One by one, anywhere in the cone.
struct ShootingPatternRandomData : Component, IShootingPatterData {
    int ProjectileCount = 10;
    float ProjectileSpeed = 5;
    int ProjectilesPerSecond = 10;
    std::string BulletTemplate;
    FIELDS(ProjectileCount, ProjectileSpeed, ProjectilesPerSecond, BulletTemplate)
};
/// One by one, from edge to edge and back within the swing time.
struct ShootingPatternSequenceData : Component, IShootingPatterData {
    int ProjectileCount = 10;
    float ProjectileSpeed = 5;
    int ProjectilesPerSecond = 10;
    float SwingTime = 1;
    std::string BulletTemplate;
    FIELDS(ProjectileCount, ProjectileSpeed, ProjectilesPerSecond, SwingTime, BulletTemplate)
};
/// All at once, evenly over the cone.
struct ShootingPatternShotgunData : Component, IShootingPatterData {
    int ProjectileCount = 5;
    float ProjectileSpeed = 5;
    std::string BulletTemplate;
    int BurstCount = 1;
    float BurstDelay = 0.5f;
    float AngleOffset = 0;            // degrees that those between the edges may stray
    float SpeedOffsetMultiplier = 0;  // share of the speed that each may differ by
    FIELDS(ProjectileCount, ProjectileSpeed, BulletTemplate, BurstCount, BurstDelay, AngleOffset, SpeedOffsetMultiplier)
};

/// Who shoots. All of it outlives the tasks of the pattern.
struct ShotOrigin {
    void Fire(const std::string& bullet, Vec2 direction, float speed, float range) const;
    Object& transform;
    PoolService& pools;
    Container& services;
    Clock& clock;
    Random& random;
    const Stream<>& onStop;
    Subject<ProjectileCollisionEvent>& onProjectileHit;
};

class ShootingPattern {
public:
    virtual ~ShootingPattern() = default;
    virtual void PreparePool(PoolService& pools) = 0;
    /// Across the cone that opens counter-clockwise from this direction. Done after the last shot.
    virtual Task<> Shoot(Vec2 direction, ShotOrigin origin, float telegraphAngleSpread, float range,
                         CancelToken token) = 0;
};
namespace ShootingPatternFactory {
/// Throws without a record that it knows. The record outlives the pattern.
std::unique_ptr<ShootingPattern> Create(const IShootingPatterData* data);
}  // namespace ShootingPatternFactory
