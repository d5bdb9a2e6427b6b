#pragma once
#include "combat/weapons/WeaponViews.h"

class Sprite;

/// A blade of a ring.
class EnergyBoltProjectileView : public PoolObject {
public:
    void OnCreated() override;
    void Init(std::function<void(Collider&)> onCollisionEnter) { _onEnter = std::move(onCollisionEnter); }
    void SetSize(float size);
    void Deactivate() override { _onEnter = nullptr; }

private:
    std::function<void(Collider&)> _onEnter;
    Subscription _entered;
};

/// Blades that circle the ship while the weapon fires, and cut whatever they touch.
class EnergyBoltFireModeDefault : public FireMode {
public:
    std::string projectile, sound;
    float radius = 3, angleSpeadPerSecond = 180, damageMultiplier = 1;
    FIELDS_WITH(FireMode, projectile, sound, radius, angleSpeadPerSecond, damageMultiplier)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void TryAndFire() override { Show(true); }
    std::vector<Object*> GetProjectiles() override;
    void SetBoltSize(float size);
    void OnFixedUpdate() override;
    void OnDestroyed() override;

private:
    void Show(bool isOut);
    void Hit(Collider& touched);
    void PlaceBolts();
    std::vector<EnergyBoltProjectileView*> _bolts;
    bool _isActive = false;  // they are out
    float _angle = 0;
    Tweens* _tweens = nullptr;
    Subscriptions _subscriptions;
    std::vector<Tween> _scaling;
};

class EnergyBoltFireModeBigger : public FireMode {
public:
    std::vector<std::string> rings;
    std::string shooting;
    float sizeMultiplier = 1.5f;
    FIELDS_WITH(FireMode, rings, shooting, sizeMultiplier)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    void SetSize(float size);
};

/// The rings breathe.
class EnergyBoltFireModeVibrating : public FireMode {
public:
    std::vector<std::string> rings;
    float loopDuration = 2;
    FIELDS_WITH(FireMode, rings, loopDuration)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    std::vector<float> _initialRadius;
    Tween _breath;
};

/// Every blade throws a copy of itself outwards, again and again.
class EnergyBoltFireModeShooting : public FireMode {
public:
    std::vector<std::string> rings;
    std::string projectile;
    float shootInterval = 2, projectileSpeed = 10, projectileLifeTime = 2, damageMultiplier = 1;
    FIELDS_WITH(FireMode, rings, projectile, shootInterval, projectileSpeed, projectileLifeTime, damageMultiplier)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void SetBoltSize(float size) { _size = size; }

private:
    void ThrowBlades();
    float _size = 1;
    Subscriptions _subscriptions;
};
void RegisterBladeModes();
