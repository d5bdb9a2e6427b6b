#pragma once
#include "power/PerkTypes.h"
#include "power/stats/Stat.h"

struct WeaponValues {
    std::string WeaponId;         // names its stats in the log
    double DamageMultiplier = 0;  // of the ship's damage in a direct hit: 0.06 is 6 %
    double FireRate = 1;          // shot intervals a second
    int ShotsPerInterval = 1;
    float TargetRadius = 0;  // how far it looks for targets
    double MaxEnergy = 1, ActivationSeconds = 1;
    float ExplosionRadius = 0;
    double ExplosionDamageMultiplier = 0;
    float WeaponSpread = 360;  // degrees of the cone in which it looks
    double BaseDamage = 0;     // the item's own, on top of the ship's
    std::vector<PropertyTag> PropertyTags;
    double ModeMultiplier = 1, MinDamage = 0;  // the fight mode's
};

/// A weapon in a fight: its stats and its energy. It fires while its energy lasts and then charges again; its presenter
/// sees to that.
class Weapon {
public:
    explicit Weapon(WeaponValues values);

    /// Scaled by EnergyMultiplier, up to the full weapon.
    void AddEnergy(double energy);
    /// So many seconds of firing.
    void RemoveEnergy(double seconds);
    void MaximizeEnergy() { Energy.Set(MaxEnergy); }
    void Stop() { Energy.Set(0); }
    bool IsEnergyEmpty() const { return Energy.Get() <= 0; }
    bool IsEnergyFull() const { return Energy.Get() >= MaxEnergy; }
    /// Not without energy.
    void Activate();
    void Deactivate();

    bool HasProperty(PropertyTag tag) const;
    bool HasEnergyProperty() const { return HasProperty(PropertyTag::Energy); }
    bool HasPhysicalProperty() const { return HasProperty(PropertyTag::Physical); }
    bool HasExplosiveProperty() const { return HasProperty(PropertyTag::Explosive); }
    /// Once a frame: what perks have changed counts from here on.
    void UpdateStats() { StatExtensions::UpdateDirty(_updatableStats); }
    double TimePerShot() const { return 1 / FireRate.Value(); }
    double EnergyPerSecond() const { return MaxEnergy / ActivationSeconds.Value(); }

    const std::string WeaponId;
    const float TargetRadius, WeaponSpread;
    const double MaxEnergy;
    Observable<double> Energy;
    Subject<bool> OnActivationChanged;
    const std::vector<PropertyTag> PropertyTags;
    const double BaseDamage;
    DebuffStat DamageMultiplier, FireRate;
    StandardStatDouble EnergyMultiplier;
    DebuffStat ExplosionDamageMultiplier;
    StandardStatFloat ExplosionRadius;
    StandardStatInt ShotsPerInterval;
    StandardStatDouble ActivationSeconds;
    double ShipTotalDamage = 0;  // follows the ship
    bool IsActive = false;
    double ModeMultiplier, MinDamage;

private:
    UpdatableStats _updatableStats;
};
