#include "combat/weapons/BulletModes.h"

#include "combat/effects/VfxEvents.h"
#include "combat/weapons/Weapon.h"
#include "engine/draw/Particles.h"
#include "engine/motion/Animator.h"
#include "engine/physics/Physics.h"
#include "ui/audio/Audio.h"

void MuzzleFlash::Flash() {
    _since = _clock->GameTime();
    _scale = float(_random->Range(1.0, 2.0));
}
void MuzzleFlash::Draw(Painter& painter) {
    const float share = _since < 0 ? 1 : float(_clock->GameTime() - _since) / duration;
    if (share >= 1) return;
    const float wide = size * _scale * (1 - share);
    painter.Draw(Picture::Find(picture), {-wide / 2, -wide / 2, wide, wide}, tint, true);
}

// ---- gatlings

void GatlingFireModeDefault::ActivateFireMode(const PerkData& fireModeData) {
    FireMode::ActivateFireMode(fireModeData);
    MakePool(projectile, 5);
    _hits = OnProjectileHit.Subscribe([this](const ProjectileCollisionEvent& hit) { Strike(hit, HitSound()); });
}
void GatlingFireModeDefault::DeactivateFireMode() {
    FireMode::DeactivateFireMode();
    _hits.End();
}
const char* GatlingFireModeDefault::HitSound() const { return AudioIds::WeaponSingleHit; }

void GatlingFireModeDefault::TryAndFire() {
    const std::vector<Collider*> targets = FindTargets(float(angleOffset));
    if (targets.empty()) return;
    for (int i = 0; i < Weapon->ShotsPerInterval.Value(); i++) Shoot(*targets[0], i);
    if (muzzle) muzzle->Flash();
    Play(sound);
}
void GatlingFireModeDefault::Shoot(const Collider& target, int shot) {
    const float aside = (float(shot) - float(Weapon->ShotsPerInterval.Value() - 1) / 2) * barrelGap;
    const Vec2 from = Owner().ToWorld() * Vec2{0, aside};
    Launch(projectile, from, Aim(from, target, float(spreadAngle)), projectileSpeed);
}

const char* GatlingFireModeShotgun::HitSound() const { return AudioIds::WeaponMultiHit; }
void GatlingFireModeShotgun::Shoot(const Collider& target, int) {
    const auto offset = [this] { return float(_random->Range(-1.0, 1.0)) * shootOffset; };
    const float x = offset(), y = offset();
    const Vec2 from = Owner().WorldPosition() + Vec2{x, y};
    const Vec2 direction = Aim(from, target, float(spreadAngle));
    Launch(projectile, from, direction, projectileSpeed * float(_random->Range(0.8, 1.0)));
}

void GatlingFireModeBarrels::Init(::Weapon& weapon) {
    _stream = &Other<GatlingFireModeDefault>(mainStream);
    _shotgun = &Other<GatlingFireModeShotgun>(mainShotgun);
    for (FireMode* extra : {static_cast<FireMode*>(extraStream), static_cast<FireMode*>(extraShotgun)}) {
        extra->Init(weapon);
        _forwarded +=
            extra->OnProjectileHit.Subscribe([this](const ProjectileCollisionEvent& e) { OnProjectileHit.Raise(e); });
    }
    FireMode::Init(weapon);
}
void GatlingFireModeBarrels::ActivateFireMode(const PerkData& fireModeData) {
    extraStream->ActivateFireMode(fireModeData);
    _stream->SetAngleOffset(-extraStream->GetAngleOffset());
    extraShotgun->ActivateFireMode(fireModeData);
    _shotgun->SetAngleOffset(-extraShotgun->GetAngleOffset());
    FireMode::ActivateFireMode(fireModeData);
}
void GatlingFireModeBarrels::DeactivateFireMode() {
    extraStream->DeactivateFireMode();
    _stream->SetAngleOffset(0);
    extraShotgun->DeactivateFireMode();
    _shotgun->SetAngleOffset(0);
    FireMode::DeactivateFireMode();
}
void GatlingFireModeBarrels::TryAndFire() {
    if (_stream->IsFireModeActive()) extraStream->TryAndFire();
    if (_shotgun->IsFireModeActive()) extraShotgun->TryAndFire();
}
std::vector<Object*> GatlingFireModeBarrels::GetProjectiles() {
    std::vector<Object*> all = FireMode::GetProjectiles();
    for (FireMode* extra : {static_cast<FireMode*>(extraStream), static_cast<FireMode*>(extraShotgun)})
        for (Object* projectile : extra->GetProjectiles()) all.push_back(projectile);
    return all;
}

void GatlingFireModeExplosiveBullets::ActivateFireMode(const PerkData& fireModeData) {
    const double* radius = fireModeData.PerkStats.Find(PerkStatType::WeaponExplosionRadiusPercentage);
    if (!radius) return;
    FireMode::ActivateFireMode(fireModeData);
    for (const std::string& mode : modes)
        _hits += Other(mode).OnProjectileHit.Subscribe(
            [this, radius = float(*radius)](const ProjectileCollisionEvent& hit) { Explode(hit.Position, radius); });
}
void GatlingFireModeExplosiveBullets::DeactivateFireMode() {
    FireMode::DeactivateFireMode();
    _hits.Clear();
}

void GatlingFireModeRamping::ActivateFireMode(const PerkData& fireModeData) {
    FireMode::ActivateFireMode(fireModeData);
    for (const std::string& mode : modes)
        _subscriptions +=
            Other(mode).OnProjectileHit.Subscribe([this](const ProjectileCollisionEvent& hit) { RampUp(hit); });
    _subscriptions += Every(double(rampUpMaximumDuration) / 2).Subscribe([this] { RampDown(); });
}
void GatlingFireModeRamping::DeactivateFireMode() {
    _subscriptions.Clear();
    FireMode::DeactivateFireMode();
}
void GatlingFireModeRamping::RampUp(const ProjectileCollisionEvent& hit) {
    if (hit.IsExpired) return;
    const auto [entry, isNew] = _targets.try_emplace(hit.Target->Id());
    if (isNew) return;
    RampUpData& ramp = entry->second;
    ramp.RampUpCount = std::min(ramp.RampUpCount + 1, rampUpMaximumCount);
    ramp.Remove = false;

    const float share = std::clamp(ramp.RampUpCount / rampUpMaximumCount, 0.0f, 1.0f);
    ShowVfxEvent spark;
    const float x = float(_random->Range(-1.0, 1.0)), y = float(_random->Range(-1.0, 1.0));
    spark.Position = hit.Position + Vec2{x, y};
    spark.Rotation = (-hit.Velocity).Angle();
    spark.Color = Lerp(Colour{}, particleColour, share).WithAlpha(1);
    spark.ColorOverride = true;
    _vfxEvents->ShowSparkVFX.Raise(spark);
    Object* const hits[]{hit.Target};
    Publish(Damage(hits, 1 + double(maximumDamageMultiplier - 1) * double(share)));
}
void GatlingFireModeRamping::RampDown() {
    for (auto entry = _targets.begin(); entry != _targets.end();)
        entry = std::exchange(entry->second.Remove, true) ? _targets.erase(entry) : std::next(entry);
}

// ---- railgun

void RailgunFireModeDefault::Init(::Weapon& weapon) {
    FireMode::Init(weapon);
    MakePool(projectile, 2);
    _hits = OnProjectileHit.Subscribe([this](const ProjectileCollisionEvent& hit) {
        if (hit.IsExpired) hit.Projectile->ProjectileFinished();
        HitTarget(hit);
        AttackSingleHit();
    });
}
void RailgunFireModeDefault::TryAndFire() {
    const std::vector<Collider*> targets = FindTargets();
    if (targets.empty()) return;
    const Vec2 from = Owner().WorldPosition();
    for (int i = 0; i < Weapon->ShotsPerInterval.Value(); i++)
        Launch(projectile, from, Aim(from, *targets[size_t(i) % targets.size()]), projectileSpeed);
    if (muzzle) muzzle->Flash();
    if (animator) animator->Play("Railgun_reload");
    Play(sound);
}

void RailgunProjectileFXView::OnCreated() {
    _touched = Get<Collider>()->Entered().Subscribe([this](const Contact&) { SpawnParticles(); });
}
void RailgunProjectileFXView::SpawnParticles() { Get<Emitter>()->Play(); }
