#pragma once
#include "combat/weapons/WeaponViews.h"

/// An angle that goes from side to side within a spread.
class SweepingFireMode : public FireMode {
public:
    float angleSpread = 30;  // degrees, the whole way
    FIELDS_WITH(FireMode, angleSpread)
    float GetCurrentAngle() const { return _angle; }
    void SetCurrentAngle(float degrees) { _angle = degrees; }

protected:
    /// With `stops` it never goes beyond a border.
    void Sweep(float degrees, bool stops);
    float _angle = 0;
    bool _isGoingLeft = true;
};

/// A flame that burns a cone and sweeps while the weapon fires.
class FlamethrowerFireModeDefault : public SweepingFireMode {
public:
    std::string flame = "flame", sound;  // the object that shows it
    float radius = 6, angleDamage = 30, angleSpeedPerSecond = 30;
    FIELDS_WITH(SweepingFireMode, flame, sound, radius, angleDamage, angleSpeedPerSecond)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void TryAndFire() override;
    void OnUpdate() override;
    /// Another flame takes over, as large and as visible.
    void SetFlame(const std::string& name);

private:
    void Show(bool isPlaying);
    Object* _flame = nullptr;
    bool _isPlaying = false;
    Tween _scaling;
    Subscriptions _subscriptions;
};

/// Balls of fire along the same sweep. They go through everything.
class FlamethrowerFireModeBall : public SweepingFireMode {
public:
    std::string projectile, sound;
    float projectileSpeed = 5, anglePerShot = 10, range = 10;
    FIELDS_WITH(SweepingFireMode, projectile, sound, projectileSpeed, anglePerShot, range)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void TryAndFire() override;

private:
    Subscription _hits;
};

/// The same once more, backwards.
class FlamethrowerFireModeSecondary : public FireMode {
public:
    FlamethrowerFireModeDefault* secondaryFlame = nullptr;
    FlamethrowerFireModeBall* secondaryBalls = nullptr;
    FIELDS_WITH(FireMode, secondaryFlame, secondaryBalls)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    void TryAndFire() override;
    void OnUpdate() override;

private:
    /// Each is on exactly when the main one is.
    void Follow();
    PerkData _perkData;
    FlamethrowerFireModeDefault* _mainFlame = nullptr;
    FlamethrowerFireModeBall* _mainBalls = nullptr;
};

/// Wider and faster.
class FlamethrowerFireModeSweeps : public FireMode {
public:
    float angleSpread = 180, flameAngleSpeedPerSecond = 90, ballAnglePerShot = 30;
    FIELDS_WITH(FireMode, angleSpread, flameAngleSpeedPerSecond, ballAnglePerShot)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    void Swap();
};

/// Narrower, and it reaches farther.
class FlamethrowerFireModeConcentrated : public FireMode {
public:
    std::string flame = "hotFlame", projectile;
    float flameRadius = 9, angleDamage = 10, ballRange = 12;
    FIELDS_WITH(FireMode, flame, projectile, flameRadius, angleDamage, ballRange)
    void Init(::Weapon& weapon) override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    void Swap();
};
void RegisterFlameModes();
