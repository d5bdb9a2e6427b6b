#pragma once
#include "engine/scene/Object.h"
#include "power/PerkTypes.h"

// Whoever fights asks for effects here and plays none. A request that nobody hears is lost. Rotations are degrees.

// ---- what the asker keeps, to steer an effect that goes on

struct VFXManualDestructionComponent {
    bool ShouldDestroy = false;  // it is gone in the next frame
};
struct VFXProgressComponent {
    float Progress = 0;  // 1 full, 0 about to end
};
ENUM(IconVfxType, Shield)
ENUM(IconVfxViewType, Normal, Crossed, Upgrade, Downgrade, Accept, Crushed)
struct IconVfxDisplayComponent {
    IconVfxType Icon = IconVfxType::Shield;
    IconVfxViewType View = IconVfxViewType::Normal;
    int Grade = 0;  // arrows beside it; below 1 as the template has them
};
struct VfxContainer {
    std::shared_ptr<VFXManualDestructionComponent> ManualDestruction;
    std::shared_ptr<VFXProgressComponent> Progress;
    std::shared_ptr<IconVfxDisplayComponent> IconDisplay;
};

// ---- requests

struct ShowVfxEvent {
    Vec2 Position;
    float Rotation = 0;
    float Range = 0;  // 0: as large as the effect is by itself
    Ref<Object> FollowTarget, FollowRotation;
    VfxContainer Container;
    Colour Color;
    bool ColorOverride = false;
};
struct ShowParticleVfxEvent {
    Vec2 Position;
    float Rotation = 0;
    Colour ResourceColor;
};
/// A number, or a word, that floats up.
struct ShowResourceHarvestVfxEvent {
    double Amount = 0;
    Colour Color;
    Vec2 Position;
    float Rotation = 0;
    bool Critical = false, Dodge = false;
    bool Gain = false;  // it came in: "+21"
};
struct ShowCoreDestroyedVfxEvent {
    Vec2 Position;
    Colour Color1, Color2, Color3;
};

/// How far a perk's effect has run; its icon reads it in each frame.
class StatusDataProgressSource {
public:
    explicit StatusDataProgressSource(std::function<float()> progress = {}) : _progress(std::move(progress)) {}
    float GetProgress() const { return _progress ? _progress() : 0; }
    bool ForceDestroy() const { return _isDestroyed; }
    /// The icon goes.
    void Destroy() { _isDestroyed = true; }

private:
    std::function<float()> _progress;
    bool _isDestroyed = false;
};
struct ShowStatusEvent {
    ::PerkType PerkType = ::PerkType::Default;
    std::shared_ptr<StatusDataProgressSource> ProgressSource;
};

/// One for each scene with a fight. The perks' own interface plays ShowStatusIcon, the effect player all others.
class IVfxEvents {
public:
    Subject<ShowVfxEvent> OnShowDiedParticles, OnShowReviveParticle, OnShowLevelUpParticles;
    Subject<ShowVfxEvent> ShowHealParticles, ShowShortHealParticles, ShowHardAuraParticles;
    Subject<ShowCoreDestroyedVfxEvent> ShowDestroyCoreParticles;
    /// The core will not last long.
    Subject<> PrepareCoreParticles;
    Subject<ShowVfxEvent> ShowCollisionVFX;
    Subject<ShowResourceHarvestVfxEvent> ShowResourceHarvestVFX;
    Subject<ShowParticleVfxEvent> ShowDestroyResourceVFX, ShowDamageResourceVFX;
    Subject<ShowVfxEvent> ShowExplosionVFX, ShowMagneticExplosionVFX;
    Subject<ShowVfxEvent> ShowCrawlerEnemyDeathVFX, ShowCrawlerHiveDeathVFX;
    Subject<ShowVfxEvent> ShowFlameVFX, ShowAcidVFX, ShowMagneticVFX, ShowMagmaVFX, ShowSparkVFX;
    Subject<ShowVfxEvent> ShowShieldPowerVFX, ShowIconVFX;
    Subject<ShowStatusEvent> ShowStatusIcon;
    Subject<ShowVfxEvent> ShowHealthPickupVFX, ShowEnergyPickupVFX;
};
