#pragma once
#include "combat/perks/PerkData.h"
#include "power/stats/Stat.h"

class Object;

// What perks may do to a fight. Each mode implements these over its own ship, weapons, enemies and core; perks know
// nothing else of it. A bonus is a source that its perk keeps; its label is the perk's type.

/// Raised by every change of the health, the first one before the second. Health that is set directly raises neither.
class IHealthNotifier {
public:
    virtual ~IHealthNotifier() = default;
    virtual const Stream<>& OnHealthChanged() = 0;
    /// For perks that must act before everybody else.
    virtual const Stream<>& OnBeforeHealthChanged() = 0;
};

/// A mode whose ship lacks a stat leaves what belongs to it empty.
class IShipPerkHandler {
public:
    virtual ~IShipPerkHandler() = default;
    virtual IHealthNotifier& GetHealthNotifier() = 0;
    /// The ship's object: effects follow it.
    virtual Object& GetViewContainer() = 0;
    virtual float GetHealthRatio() = 0;
    virtual bool IsDead() = 0;
    virtual double GetMaxHealth() = 0;
    /// Heals this share of the full health.
    virtual void ApplyEmergencyHeal(double multiplier) = 0;
    /// It may be dodged.
    virtual void ApplyDamage(double damage) = 0;
    virtual void ApplyHealthSiphonBuffMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveHealthSiphonMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyDamageReductionMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveDamageReductionMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyCriticalRateMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveCriticalRateMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyCriticalDamageBonus(Stat<double>& stat) = 0;
    virtual void RemoveCriticalDamageBonus(Stat<double>& stat) = 0;
    /// The drill's damage.
    virtual void ApplyTrueDamageMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveTrueDamageMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyMovementSpeedBonus(Stat<double>& stat) = 0;
    virtual void RemoveMovementSpeedBonus(Stat<double>& stat) = 0;
    /// The share of health stays.
    virtual void ApplyMaxHealthBonus(Stat<double>& stat) = 0;
    /// The health stays.
    virtual void RemoveMaxHealthBonus(Stat<double>& stat) = 0;
    virtual double GetShipTotalDamage() = 0;
    virtual double GetCriticalModifier() = 0;
    /// Before all bonuses.
    virtual double GetBaseSpeed() = 0;
    virtual Vec2 GetVelocity() = 0;
    virtual void ApplyDodgeBonus(Stat<double>& stat) = 0;
    virtual void RemoveDodgeBonus(Stat<double>& stat) = 0;
    virtual void ApplyHeal(double amount) = 0;
    /// Done when the ship can be hurt again.
    virtual Task<> Revive() = 0;
    virtual void ApplyShield(StatMaxDouble& layer) = 0;
    virtual void RemoveShield(StatMaxDouble& layer) = 0;
    /// Null where nothing films the ship.
    virtual Object* GetCameraTransform() = 0;
};

class IWeaponPerkHandler {
public:
    virtual ~IWeaponPerkHandler() = default;
    virtual const std::vector<PropertyTag>& GetPropertyTags() = 0;
    virtual void ApplyFireRateBonus(Stat<double>& stat) = 0;
    virtual void RemoveFireRateBonus(Stat<double>& stat) = 0;
    /// How fast it charges.
    virtual void ApplyEnergyMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveEnergyMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyDamageBonus(Stat<double>& stat) = 0;
    virtual void RemoveDamageBonus(Stat<double>& stat) = 0;
    virtual void ApplyExplosionDamageBonus(Stat<double>& stat) = 0;
    virtual void ApplyExplosionRadiusMultiplier(Stat<double>& stat) = 0;
    virtual void ActivateFireMode(const PerkData& fireMode) = 0;
    virtual void DeactivateFireMode(PerkType fireMode) = 0;
    /// How long a full weapon fires.
    virtual void ApplyActivationTimeMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyShotAmountBonus(Stat<int>& stat) = 0;
    /// With `checkActive` a firing weapon takes none.
    virtual void AddEnergy(double energy, bool checkActive) = 0;
    virtual bool IsActive() = 0;
    virtual const Stream<bool>& OnActivationChanged() = 0;
};

class IEnemyPerkHandler {
public:
    virtual ~IEnemyPerkHandler() = default;
    virtual void ApplySpawnRateMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveSpawnRateMultiplier(Stat<double>& stat) = 0;
    virtual void ApplyMovementSpeedBonus(Stat<double>& stat) = 0;
    virtual void RemoveMovementSpeedBonus(Stat<double>& stat) = 0;
    virtual void ApplyTrueDamageMultiplier(Stat<double>& stat) = 0;
    virtual void RemoveTrueDamageMultiplier(Stat<double>& stat) = 0;
    virtual Object& GetViewContainer() = 0;
};

class ICorePerkHandler {
public:
    virtual ~ICorePerkHandler() = default;
    virtual Object& GetViewContainer() = 0;
    /// 0 before there is a core.
    virtual float GetHealthRatio() = 0;
    virtual double GetMaxHealth() = 0;
    virtual void ApplyHeal(double amount) = 0;
};
