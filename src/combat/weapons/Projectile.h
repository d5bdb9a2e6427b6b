#pragma once
#include "app/pools/Pools.h"

class Body;
class Collider;
class WeaponProjectileView;

/// How a shot leaves.
struct ProjectileParams {
    float ProjectileSpeed = 10;
    float Lifetime = 5;       // seconds until it expires; 0: never
    float RotationSpeed = 0;  // degrees a second at which its nose follows its way
    Vec2 InitialDirection;    // of its nose
    Vec2 TargetDirection;     // of its way
    float MaxVelocity = 0;    // 0: no limit
};

/// It touched something, or its time is over. Good during the notice only; whoever acts later keeps the place.
struct ProjectileCollisionEvent {
    WeaponProjectileView* Projectile;
    Object* Target;  // the projectile itself when it has expired
    Collider* TargetCollider;
    Vec2 Position;
    Vec2 Velocity;
    bool IsExpired;
};

/// A shot that flies. It goes on after a hit until whoever fired it ends it, at the latest when its time is over.
class WeaponProjectileView : public PoolObject {
public:
    NEEDS(_clock)
    /// From where it has been put. The stop ends it wherever it is.
    void Fire(const ProjectileParams& projectileParams, const Stream<>& onStopProjectile,
              Subject<ProjectileCollisionEvent>& onProjectileCollisionEvent);
    /// Back to its pool.
    void ProjectileFinished() { ReturnToPool(); }
    Body& GetRigidBody() const { return *_body; }

    void OnCreated() override;
    void OnFixedUpdate() override;
    void Deactivate() override;

private:
    void Tell(Collider& touched, bool isExpired);
    Clock* _clock = nullptr;
    Body* _body = nullptr;
    Collider* _collider = nullptr;
    ProjectileParams _params;
    double _expires = 0;
    StreamCore _events;  // outlives whoever fired
    Subscription _touched, _stopped;
};
