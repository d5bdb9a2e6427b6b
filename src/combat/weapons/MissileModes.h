#pragma once
#include "combat/weapons/BulletModes.h"

/// Rockets, one for each target in turn. They explode where they end.
class MissileFireModeDefault : public FireMode {
public:
    std::string projectile, sound;
    float projectileSpeed = 10, rotationSpeed = 180;
    float targetAngleOffset = 0;  // degrees by which its cone is turned
    int spreadAngle = 3;
    float explosionRadiusMultiplier = 1;
    float maximumRocketsPerShot = 1e9f;
    Maybe<MuzzleFlash> muzzle;
    FIELDS_WITH(FireMode, projectile, sound, projectileSpeed, rotationSpeed, targetAngleOffset, spreadAngle,
                explosionRadiusMultiplier, maximumRocketsPerShot, muzzle)

    void Init(::Weapon& weapon) override;
    void TryAndFire() override;
    const std::string& GetProjectileViewTemplate() const { return projectile; }
    void SetProjectileViewTemplate(std::string name) { projectile = std::move(name); }
    float GetProjectileSpeed() const { return projectileSpeed; }
    void SetProjectileSpeed(float speed) { projectileSpeed = speed; }

private:
    void OnHit(const ProjectileCollisionEvent& hit);
    Subscription _hits;
};

/// Around the end of each rocket a ring of small bombs goes off, one after another.
class MissileFireModeCluster : public FireMode {
public:
    std::vector<std::string> modes;
    int explosionCount = 5;
    float explosionRadiusMultiplier = 0.5f, clusterDelay = 0.1f, bombDelay = 0.05f;
    FIELDS_WITH(FireMode, modes, explosionCount, explosionRadiusMultiplier, clusterDelay, bombDelay)
    void ActivateFireMode(const PerkData& fireModeData) override;
    /// Clusters that have begun still go off.
    void DeactivateFireMode() override;

private:
    Task<> Bomb(Vec2 around);
    Subscriptions _hits;
    Tasks _bombs;
};

/// Other rockets for the other modes, as long as it is on.
class MissileFireModeSuper : public FireMode {
public:
    std::vector<std::string> modes;
    std::string projectile;
    float projectileSpeed = 8;
    FIELDS_WITH(FireMode, modes, projectile, projectileSpeed)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    struct Replaced {
        MissileFireModeDefault* mode;
        std::string projectile;
        float speed;
    };
    std::vector<Replaced> _replaced;
};
