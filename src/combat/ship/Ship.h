#pragma once
#include "power/stats/Stat.h"

class Random;

/// What a ship brings into a fight. Chances are fractions.
struct ShipValues {
    double MaxHealth = 1, Defense = 0, Damage = 0;
    double Speed = 0;              // force of the stick
    double HealthConsumption = 0;  // kept, not used
    double VariableKnockBack = 0, MaxSpeed = 0, DamageReductionCoefficient = 1, FixedKnockBack = 0, FixedSpeed = 0,
           StunDuration = 0, HealthSiphon = 0;
    float InvincibilityDuration = 0;
    double CriticalRate = 0, CriticalMultiplier = 1;
    int WeaponSlots = 0;
    double AntiBounce = 0, DodgeChance = 0, MinDamage = 0, ModeDamageMultiplier = 1;
    double WeaponActivationSecondsMultiplier = 0, WeaponRechargeRateMultiplier = 0, WeaponDamageBoostMultiplier = 0,
           WeaponFireRateMultiplier = 0, WeaponHealthSiphonMultiplier = 0;
};

/// The player's ship in a fight: its health, its shield, and the stats that perks and planets change. It settles what
/// it suffers; what it does to others is the mode's business.
class Ship {
public:
    Ship(const ShipValues& values, Random& random);

    // ---- stats. A chance holds the probability that it does not come true.
    DebuffStat TotalMaxHealth;
    PolynomialStatDouble TotalCriticalRate;
    StandardStatDouble TotalCriticalMultiplier, TotalDamage, TotalSpeed;
    PolynomialStatDouble DodgeChance;
    LayersStatDouble Shield;
    DebuffStat TrueDamageMultiplier;
    PolynomialStatDouble DamageReductionMultiplier;  // share of the damage that still arrives
    StandardStatDouble HealthSiphonBuff;

    double Health;
    double TotalHealthSiphon, TotalMaxSpeed;
    double AntiBounce;                         // while 0, every knockback has its fixed part
    double VariableKnockBack, FixedKnockBack;  // by the health that the target has left; always
    double FixedSpeed;                         // force whatever the stick's deflection
    double StunDuration;
    float InvincibilityDuration;  // after a revival
    int WeaponSlots;
    double ModeDamageMultiplier;
    double WeaponHealthSiphonMultiplier;
    const double MinDamage;
    const double WeaponActivationSecondsMultiplier, WeaponRechargeRateMultiplier, WeaponDamageBoostMultiplier,
        WeaponFireRateMultiplier;
    double HealthDrain = 0;        // a second
    double TotalHealedAmount = 0;  // in this life
    bool IsStunned = false;        // it turns, but does not fly

    /// In this order, by every change of health through ChangeHealth; also by one of 0.
    Subject<> OnBeforeHealthChanged, OnHealthChanged;

    double TotalDefense() const { return _totalDefense * _damageReductionCoefficient; }
    bool IsDead() const { return Health <= 0; }
    float GetHealthRatio() const { return float(Health / TotalMaxHealth.Value()); }

    /// Stays between 0 and the maximum.
    void ChangeHealth(double value);
    struct Hit {
        double Damage = 0;
        bool IsDodged = false;
    };
    /// A hit by somebody. It may be dodged; the shield goes first. While invincible it tells the damage, but takes
    /// none.
    Hit TakeDirectDamage(double damageTaken);
    /// The answer of something that it has hit. True if it was dodged.
    bool TakeReturnDamage(double damage);
    /// What a second costs.
    double TakeHealthDrainDamage();

    /// Not for the dead.
    void SiphonHealth(double regenAmount);
    void EmergencyHeal(double amount);
    void RestoreShipHealth();
    /// Neither clamped nor told.
    void OverrideCurrentHealth(double health) { Health = health; }
    void ForceKill() { Health = 0; }
    /// Full health, invincible.
    void Revive();

    struct Critical {
        double Multiplier = 1;
        bool IsCritical = false;
    };
    Critical CalculateRandomCriticalMultiplier();
    /// What a destroyed target gives back. They only compute.
    double CalculateHealthSyphonForDrill(double targetMaxHealth, double minDamageMultiplier) const;
    double CalculateHealthSyphonForWeapon(double targetMaxHealth, double minDamageMultiplier) const;

    void AddHealthDrain(double healthDrain) { HealthDrain += healthDrain; }
    void AddStun() { IsStunned = true; }
    void RemoveStun() { IsStunned = false; }
    void EnableInvincibility() { _isInvincible = true; }
    void DisableInvincibility() { _isInvincible = false; }
    /// The owner's pass, at the end of each frame.
    void UpdateStats() { StatExtensions::UpdateDirty(_updatableStats); }

private:
    bool RollsDodge();
    void LogSiphon(const char* by, double targetMaxHealth, double minDamageMultiplier, double regenAmount) const;
    Random& _random;
    const double _totalDefense, _damageReductionCoefficient;
    bool _isInvincible = false;
    UpdatableStats _updatableStats;
};
