#include "combat/ship/Ship.h"

Ship::Ship(const ShipValues& v, Random& random)
    : TotalMaxHealth(v.MaxHealth, "Ship.MaxHealth"),
      TotalCriticalRate(v.CriticalRate, "Ship.CriticalRate"),
      TotalCriticalMultiplier(v.CriticalMultiplier, "Ship.CriticalMultiplier"),
      TotalDamage(v.Damage, "Ship.Damage"),
      TotalSpeed(v.Speed, "Ship.Speed"),
      DodgeChance(v.DodgeChance, "Ship.Dodge"),
      Shield("Ship.Shield"),
      TrueDamageMultiplier(1, "Ship.TrueDamageMultiplier"),
      DamageReductionMultiplier(0, "Ship.DamageReductionMultiplier"),
      HealthSiphonBuff(0, "Ship.HealthSiphonBuff"),
      Health(v.MaxHealth),
      TotalHealthSiphon(v.HealthSiphon),
      TotalMaxSpeed(v.MaxSpeed),
      AntiBounce(v.AntiBounce),
      VariableKnockBack(v.VariableKnockBack),
      FixedKnockBack(v.FixedKnockBack),
      FixedSpeed(v.FixedSpeed),
      StunDuration(v.StunDuration),
      InvincibilityDuration(v.InvincibilityDuration),
      ModeDamageMultiplier(v.ModeDamageMultiplier),
      WeaponHealthSiphonMultiplier(v.WeaponHealthSiphonMultiplier),
      MinDamage(v.MinDamage),
      WeaponActivationSecondsMultiplier(v.WeaponActivationSecondsMultiplier),
      WeaponRechargeRateMultiplier(v.WeaponRechargeRateMultiplier),
      WeaponDamageBoostMultiplier(v.WeaponDamageBoostMultiplier),
      WeaponFireRateMultiplier(v.WeaponFireRateMultiplier),
      _random(random),
      _totalDefense(v.Defense),
      _damageReductionCoefficient(v.DamageReductionCoefficient),
      _updatableStats{&TotalMaxHealth,  &TotalCriticalRate,    &TotalCriticalMultiplier,
                      &TotalDamage,     &TotalSpeed,           &DodgeChance,
                      &Shield,          &TrueDamageMultiplier, &DamageReductionMultiplier,
                      &HealthSiphonBuff} {
    TotalCriticalMultiplier.ClampMin(1).UpdateValue();
}

void Ship::ChangeHealth(double value) {
    Health = std::clamp(Health + value, 0.0, std::max(0.0, TotalMaxHealth.Value()));
    OnBeforeHealthChanged.Raise();
    OnHealthChanged.Raise();
}

bool Ship::RollsDodge() { return 1 - DodgeChance.Value() > _random.Share(); }

Ship::Hit Ship::TakeDirectDamage(double damageTaken) {
    if (RollsDodge()) return {0, true};
    const double damage = damageTaken > 0 ? damageTaken : 0;
    Log::Info(Format("[Ship] Damage taken: {0} | Ship defense: {1}", {damage, _totalDefense}));
    if (!_isInvincible) ChangeHealth(-Shield.Absorb(damage));
    return {damage, false};
}

bool Ship::TakeReturnDamage(double damage) {
    if (RollsDodge()) return true;
    if (!_isInvincible) ChangeHealth(-Shield.Absorb(damage > 0 ? damage : 0));
    return false;
}

double Ship::TakeHealthDrainDamage() {
    if (_isInvincible || HealthDrain == 0) return 0;
    ChangeHealth(-Shield.Absorb(HealthDrain));
    Log::Info(Format("[Ship] Health drain: {0}", {HealthDrain}));
    return HealthDrain;
}

void Ship::SiphonHealth(double regenAmount) {
    if (IsDead()) return;
    TotalHealedAmount += regenAmount;
    ChangeHealth(regenAmount);
}

void Ship::EmergencyHeal(double amount) {
    ChangeHealth(amount);
    TotalHealedAmount += amount;
}

void Ship::RestoreShipHealth() { EmergencyHeal(TotalMaxHealth.Value()); }

void Ship::Revive() {
    IsStunned = false;
    EnableInvincibility();
    Health = TotalMaxHealth.Value();
    TotalHealedAmount = 0;
}

Ship::Critical Ship::CalculateRandomCriticalMultiplier() {
    const double roll = _random.Share();
    const bool isCritical = 1 - TotalCriticalRate.Value() > roll;
    const double multiplier = isCritical ? TotalCriticalMultiplier.Value() : 1;
    Log::Info(Format("[SHIP] Critical multiplier: {0} | critical roll: {1} | total critical rate: {2}",
                     {multiplier, roll, TotalCriticalRate.Value()}));
    return {multiplier, isCritical};
}

void Ship::LogSiphon(const char* by, double targetMaxHealth, double minDamageMultiplier, double regenAmount) const {
    Log::Info(
        Format("[SHIP] Siphoning health resource BY {0}, | targetHealth: {1} | TotalHealthSiphon: {2} | health "
               "before: {3} | regenAmount: {4} | total healed amount {5} | minDamage: {6}",
               {by, targetMaxHealth, TotalHealthSiphon, Health, regenAmount, TotalHealedAmount, minDamageMultiplier}));
}

double Ship::CalculateHealthSiphonForDrill(double targetMaxHealth, double minDamageMultiplier) const {
    const double above = std::max(0.0, TotalHealthSiphon - minDamageMultiplier);
    const double regenAmount = targetMaxHealth * (TotalHealthSiphon + above * HealthSiphonBuff.Value());
    LogSiphon("DRILL", targetMaxHealth, minDamageMultiplier, regenAmount);
    return regenAmount;
}

double Ship::CalculateHealthSiphonForWeapon(double targetMaxHealth, double minDamageMultiplier) const {
    const double above = std::max(0.0, TotalHealthSiphon - minDamageMultiplier);
    const double regenAmount = targetMaxHealth * above * (1 + HealthSiphonBuff.Value());
    LogSiphon("WEAPON", targetMaxHealth, minDamageMultiplier, regenAmount);
    return regenAmount;
}
