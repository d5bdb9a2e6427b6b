#pragma once
#include "combat/weapons/WeaponViews.h"

class GravityService;

/// Shots that the planet pulls. None outlives its mode or the ship.
class ThrownFireMode : public FireMode {
public:
    std::string projectile, sound;
    float projectileSpeed = 30;
    FIELDS_WITH(FireMode, projectile, sound, projectileSpeed)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void OnDestroyed() override { ClearAll(); }

protected:
    struct Thrown {
        WeaponProjectileView* shot;
        int count = 0;       // contacts or burns so far
        Ref<Collider> held;  // what it sticks to
    };
    virtual void OnHit(const ProjectileCollisionEvent& hit) = 0;
    WeaponProjectileView* Throw(const ProjectileParams& params);
    void Clear(WeaponProjectileView& shot);
    virtual void ClearAll();
    Thrown* Find(const WeaponProjectileView& shot);
    std::vector<Thrown> _thrown;
    GravityService* _gravity = nullptr;
    Subscriptions _subscriptions;
};

/// Throws blobs at the planet, wide open and in a few waves. They stick to what they land on, and burn it.
class MagmaShotgunFireModeDefault : public ThrownFireMode {
public:
    int spreadAngle = 135, burnTicks = 10, waveCount = 3;
    float maximumDistance = 15, tickInterval = 0.5f, blobLifetime = 10;
    FIELDS_WITH(ThrownFireMode, spreadAngle, burnTicks, waveCount, maximumDistance, tickInterval, blobLifetime)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void TryAndFire() override;
    void OnUpdate() override;

protected:
    void OnHit(const ProjectileCollisionEvent& hit) override;
    void ClearAll() override;

private:
    Task<> Volley();
    void ThrowBlob();
    void Burn();
    void Detach(Thrown& blob);
    void ShowMagma(Vec2 at) const;
    Tasks _volley;
};

/// Drops bombs towards the planet.
class CarpetBomberFireModeDrop : public ThrownFireMode {
public:
    float projectileLifetime = 3, projectileRotationSpeed = 180;
    FIELDS_WITH(ThrownFireMode, projectileLifetime, projectileRotationSpeed)
    void TryAndFire() override;

protected:
    void OnHit(const ProjectileCollisionEvent& hit) override;
};

/// Heavy balls that bounce back towards the ship and explode at every contact, the last one hardest.
class BouncerBallFireModeDefault : public ThrownFireMode {
public:
    int spreadAngle = 25, bounceAmount = 5;
    float angleOffset = 0, lastHitDamageMultiplier = 2, lifeTime = 20, maxVelocity = 20, maxBallDistance = 15;
    std::string ball;  // the one that lies ready on the weapon
    FIELDS_WITH(ThrownFireMode, spreadAngle, bounceAmount, angleOffset, lastHitDamageMultiplier, lifeTime, maxVelocity,
                maxBallDistance, ball)
    void TryAndFire() override;

protected:
    void OnHit(const ProjectileCollisionEvent& hit) override;

private:
    void Reload();
};

/// A ring that grows around the ship and hits once whatever it reaches.
class ForceFieldProjectileView : public PoolObject {
public:
    NEEDS(_clock)
    void ExpandProjectile(Object& centre, double duration, float maxRange, IWeaponTargetResolver& targets,
                          const StreamCore& reached);
    void ProjectileFinished() { ReturnToPool(); }
    void OnFixedUpdate() override;
    void Deactivate() override;

private:
    IWeaponTargetResolver* _targets = nullptr;
    Clock* _clock = nullptr;
    Ref<Object> _centre;
    double _begun = 0, _duration = 1;
    float _range = 0;
    StreamCore _reached;
    std::vector<uint64_t> _hit;
};
class ForceFieldFireModeDefault : public FireMode {
public:
    std::string projectile, sound;
    float pulseDelay = 0.2f, pulseSpeed = 0.3f;
    FIELDS_WITH(FireMode, projectile, sound, pulseDelay, pulseSpeed)
    void Init(::Weapon& weapon) override;
    void TryAndFire() override;

private:
    Task<> Pulse(double delay);
    void OnReached(Collider& target);
    Subject<Collider*> _onProjectileCollision;
    Subscription _reached;
    Tasks _pulses;
};
void RegisterThrownModes();
