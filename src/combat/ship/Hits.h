#pragma once
#include "engine/core/Maths.h"

class Collider;
class Object;

// Nobody in a fight settles a hit by himself. The mode that is played binds these three, and whoever hits, looks for
// targets or is hit asks them.

/// Things that were hit, told apart by their tags: "Ship", "Enemy", "Resource", "Core", "Boss".
using HitObjects = std::span<Object* const>;

/// Who hits by drill or body. Its owner keeps one and fills it before each hit.
struct EntityDamageParameters {
    double Damage = 0;
    double DamageMultiplier = 1;
    double CriticalMultiplier = 1;         // rolled for this hit
    double MinDamageMultiplier = 0;        // share of the damage that no defence stops
    double Defense = 0;                    // against what comes back
    double DamageReductionMultiplier = 1;  // share of what comes back that arrives
    double ModeMultiplier = 1;
    void SetParameters(double damage, double damageMultiplier, double criticalMultiplier, double minDamage,
                       double defence, double damageReductionMultiplier, double modeMultiplier) {
        *this = {damage,  damageMultiplier,          criticalMultiplier, minDamage,
                 defence, damageReductionMultiplier, modeMultiplier};
    }
};

/// What came of a hit on one target.
struct ShipDamageResolverResult {
    bool IsDestroyed = true;
    double ReturnDamage = 0;     // the target's answer
    double EffectiveDamage = 0;  // what it really took
    double TargetHealth = 0;     // after the hit
    double TargetMaxHealth = 0;  // 0: there was nothing to settle
    double TargetMinDamageMultiplier = 0;
    std::string_view TargetId;    // "Resource3", "Melee", or the kind again; names live as long as the program
    std::string_view TargetType;  // "Enemy", "Resource", "Core", "Boss", "Ship"
    double GeneratedEnergy = 0;   // for the ship's weapons
    bool Knockback = false;       // throws the ship back, whatever it has against that
};

/// Who hits by weapon.
struct WeaponDamageParameters {
    explicit WeaponDamageParameters(std::string source) : Source(std::move(source)) {}
    const std::string Source;  // for reports
    double BaseDamage = 0, ShipDamage = 0, DamageMultiplier = 1, FireModeMultiplier = 1, MinDamage = 0,
           ModeMultiplier = 1;
    void SetParams(double baseDamage, double shipDamage, double damageMultiplier, double fireModeMultiplier,
                   double minDamage, double modeMultiplier) {
        BaseDamage = baseDamage, ShipDamage = shipDamage, DamageMultiplier = damageMultiplier;
        FireModeMultiplier = fireModeMultiplier, MinDamage = minDamage, ModeMultiplier = modeMultiplier;
    }
    /// Against what has no defence.
    double GetDamage() const {
        return BaseDamage + ShipDamage * DamageMultiplier * FireModeMultiplier * ModeMultiplier;
    }
};
struct WeaponDamageResolverResult {
    bool IsDestroyed = true;
    double EffectiveDamage = 0, TargetMinDamage = 0, TargetMaxHealth = 0;
};

/// The numbers of an attacker: an enemy, a boss, a planet's core.
class IAttackData {
public:
    virtual ~IAttackData() = default;
    virtual double Damage() const = 0;
    virtual double Defense() const = 0;
    virtual double MinDamageMultiplier() const = 0;
    virtual double Health() const = 0;
    virtual double MaxHealth() const = 0;
};

class IShipDamageResolver {
public:
    virtual ~IShipDamageResolver() = default;
    /// The ship's drill touches these. The ship itself applies what comes back.
    virtual std::vector<ShipDamageResolverResult> ApplyDrillDamage(const EntityDamageParameters& parameters,
                                                                   HitObjects hits) = 0;
    /// A body runs into these. Where one is the ship, the parameters are the attacker's, and the ship has taken the
    /// damage when this returns; no result means that the hit did not land.
    virtual std::vector<ShipDamageResolverResult> ApplyBodyDamage(const EntityDamageParameters& parameters,
                                                                  HitObjects hits) = 0;
};

class IWeaponDamageResolver {
public:
    virtual ~IWeaponDamageResolver() = default;
    /// One result for each hit, in their order.
    virtual std::vector<WeaponDamageResolverResult> ApplyDamage(const WeaponDamageParameters& parameters,
                                                                HitObjects hits) = 0;
};

/// What a weapon may shoot at. The nearest always comes first.
class IWeaponTargetResolver {
public:
    virtual ~IWeaponTargetResolver() = default;
    /// `angle` is the whole opening in degrees.
    virtual std::vector<Collider*> FindTargetsInCone(Vec2 start, Vec2 direction, float angle, float radius) = 0;
    virtual std::vector<Collider*> FindTargetsInCircle(Vec2 start, float radius) = 0;
    /// The same into the caller's own list, which is emptied first.
    virtual int FindTargetsInCircleNonAlloc(Vec2 start, float radius, std::vector<Collider*>& results) = 0;
    virtual std::vector<Collider*> FindTargetsInLine(Vec2 start, Vec2 end) = 0;
    /// Null if nothing is in the way.
    virtual Collider* FindTargetInDirection(Vec2 start, Vec2 direction, float range) = 0;
};
