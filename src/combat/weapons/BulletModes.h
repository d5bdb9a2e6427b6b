#pragma once
#include "combat/weapons/WeaponViews.h"
#include "engine/draw/Drawable.h"

class Animator;

/// The light of a shot, for a tenth of a second.
class MuzzleFlash : public Drawable {
public:
    std::string picture = "flare";
    float size = 1, duration = 0.1f;
    Colour tint;
    FIELDS(picture, size, duration, tint, order)
    NEEDS(_clock, _random)
    /// Anew, and as large as chance will have it.
    void Flash();
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    double _since = -1;
    float _scale = 1;
};

/// Small shots at the nearest target: gatlings.
class GatlingFireModeDefault : public FireMode {
public:
    std::string projectile, sound;
    int spreadAngle = 25, angleOffset = 0;  // degrees; the offset turns the cone in which it looks
    float projectileSpeed = 30;
    float barrelGap = 0;  // shots of one interval leave side by side
    Maybe<MuzzleFlash> muzzle;
    FIELDS_WITH(FireMode, projectile, sound, spreadAngle, angleOffset, projectileSpeed, barrelGap, muzzle)

    void TryAndFire() override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;
    int GetAngleOffset() const { return angleOffset; }
    void SetAngleOffset(int degrees) { angleOffset = degrees; }

protected:
    virtual void Shoot(const Collider& target, int shot);
    virtual const char* HitSound() const;

private:
    Subscription _hits;
};

/// Pellets from scattered places, each at a speed of its own.
class GatlingFireModeShotgun : public GatlingFireModeDefault {
public:
    float shootOffset = 0.5f;
    FIELDS_WITH(GatlingFireModeDefault, shootOffset)

protected:
    void Shoot(const Collider& target, int shot) override;
    const char* HitSound() const override;
};

/// A second barrel for either of them. The two look into mirrored cones.
class GatlingFireModeBarrels : public FireMode {
public:
    std::string mainStream = "stream", mainShotgun = "shotgun";
    GatlingFireModeDefault* extraStream = nullptr;
    GatlingFireModeShotgun* extraShotgun = nullptr;
    FIELDS_WITH(FireMode, mainStream, mainShotgun, extraStream, extraShotgun)

    void Init(::Weapon& weapon) override;
    std::vector<Object*> GetProjectiles() override;
    void TryAndFire() override;
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    GatlingFireModeDefault *_stream = nullptr, *_shotgun = nullptr;
    Subscriptions _forwarded;
};

/// Shots of other modes explode where they end.
class GatlingFireModeExplosiveBullets : public FireMode {
public:
    std::vector<std::string> modes;
    FIELDS_WITH(FireMode, modes)
    /// Stays off without a radius.
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    Subscriptions _hits;
};

/// Who is hit again and again is hit harder: a second hit comes with each, and grows.
class GatlingFireModeRamping : public FireMode {
public:
    std::vector<std::string> modes;
    Colour particleColour = Colour::Hex(0xFF5A2E);
    float rampUpMaximumCount = 10, rampUpMaximumDuration = 1, maximumDamageMultiplier = 1.15f;
    FIELDS_WITH(FireMode, modes, particleColour, rampUpMaximumCount, rampUpMaximumDuration, maximumDamageMultiplier)
    void ActivateFireMode(const PerkData& fireModeData) override;
    void DeactivateFireMode() override;

private:
    struct RampUpData {
        float RampUpCount = 0;
        bool Remove = false;
    };
    void RampUp(const ProjectileCollisionEvent& hit);
    void RampDown();
    std::unordered_map<uint64_t, RampUpData> _targets;  // by their objects
    Subscriptions _subscriptions;
};

/// Slugs that go through everything as far as the weapon reaches, spread over the targets.
class RailgunFireModeDefault : public FireMode {
public:
    std::string projectile, sound;
    float projectileSpeed = 30;
    Maybe<MuzzleFlash> muzzle;
    Maybe<Animator> animator;
    FIELDS_WITH(FireMode, projectile, sound, projectileSpeed, muzzle, animator)
    void Init(::Weapon& weapon) override;
    void TryAndFire() override;

private:
    Subscription _hits;
};
/// A slug throws sparks at everything that it goes through.
class RailgunProjectileFXView : public Component {
public:
    void OnCreated() override;
    void SpawnParticles();

private:
    Subscription _touched;
};
