#include "combat/weapons/MissileModes.h"

#include "combat/effects/VfxEvents.h"
#include "combat/weapons/Weapon.h"

void MissileFireModeDefault::Init(::Weapon& weapon) {
    FireMode::Init(weapon);
    MakePool(projectile, 5);
    _hits = OnProjectileHit.Subscribe([this](const ProjectileCollisionEvent& hit) { OnHit(hit); });
}

void MissileFireModeDefault::TryAndFire() {
    const std::vector<Collider*> targets = FindTargets(targetAngleOffset);
    const float count = std::min(float(Weapon->ShotsPerInterval.Value()), maximumRocketsPerShot);
    if (targets.empty() || count <= 0) return;
    const Vec2 from = Owner().WorldPosition();
    for (int i = 0; float(i) < count; i++)
        Launch(projectile, from, Aim(from, *targets[size_t(i) % targets.size()], float(spreadAngle)), projectileSpeed,
               rotationSpeed);
    if (muzzle) muzzle->Flash();
    Play(sound);
}

void MissileFireModeDefault::OnHit(const ProjectileCollisionEvent& hit) {
    ShowVfxEvent explosion;
    explosion.Position = hit.Position;
    explosion.Range = Weapon->ExplosionRadius.Value() * explosionRadiusMultiplier;
    _vfxEvents->ShowExplosionVFX.Raise(explosion);
    StrikeAndBurst(hit, explosion.Range);
    hit.Projectile->ProjectileFinished();
}

void MissileFireModeCluster::ActivateFireMode(const PerkData& fireModeData) {
    for (const std::string& mode : modes)
        _hits += Other(mode).OnProjectileHit.Subscribe(
            [this](const ProjectileCollisionEvent& hit) { _bombs.Run(Bomb(hit.Position)); });
    FireMode::ActivateFireMode(fireModeData);
}
void MissileFireModeCluster::DeactivateFireMode() {
    FireMode::DeactivateFireMode();
    _hits.Clear();
}
Task<> MissileFireModeCluster::Bomb(Vec2 around) {
    co_await Seconds(double(clusterDelay));
    const float range = Weapon->ExplosionRadius.Value(), step = -360 / float(explosionCount);
    for (int i = 0; i < explosionCount; i++) {
        const float angle = step * (float(i) + float(_random->Range(-0.3, 0.3)));
        if (i > 0) co_await Seconds(double(bombDelay) * i);
        Explode(around + Direction(angle) * range, Weapon->ExplosionRadius.Value() * explosionRadiusMultiplier);
        AttackMultiHit();
    }
}

void MissileFireModeSuper::ActivateFireMode(const PerkData& fireModeData) {
    FireMode::ActivateFireMode(fireModeData);
    MakePool(projectile, 5);
    for (const std::string& name : modes) {
        auto& mode = Other<MissileFireModeDefault>(name);
        _replaced.push_back({&mode, mode.GetProjectileViewTemplate(), mode.GetProjectileSpeed()});
        mode.SetProjectileViewTemplate(projectile);
        mode.SetProjectileSpeed(projectileSpeed);
    }
}
void MissileFireModeSuper::DeactivateFireMode() {
    FireMode::DeactivateFireMode();
    for (Replaced& replaced : _replaced) {
        replaced.mode->SetProjectileViewTemplate(replaced.projectile);
        replaced.mode->SetProjectileSpeed(replaced.speed);
    }
    _replaced.clear();
}
