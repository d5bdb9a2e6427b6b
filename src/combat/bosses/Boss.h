#pragma once
#include "combat/ship/Hits.h"
#include "engine/core/Stream.h"

class Boss;

/// What a fight begins with. The two ratios are what earlier ones have left.
struct BossData {
    std::string BossId;
    double MaxHealth = 1, HealthRatio = 1;
    double PartsMaxHealth = 1;             // of all weak parts together
    std::vector<double> PartsHealthRatio;  // in their order; those missing are whole
    double BossDamage = 0, BossDefense = 0, MinDamage = 0;
};

/// The main part, or a weak one, which hits hurt more.
class BossPart {
public:
    BossPart(Boss& boss, double maxHealth, double healthRatio, double weakPointMultiplier)
        : Owner(boss),
          MaxHealth(maxHealth),
          WeakPointMultiplier(weakPointMultiplier),
          _health(maxHealth * std::clamp(healthRatio, 0.0, 1.0)) {}
    /// Never more than it has left. What a weak part loses, the boss loses with it.
    void TakeDamage(double damage);
    double Health() const { return _health; }
    double HealthRatio() const { return MaxHealth > 0 ? _health / MaxHealth : 0; }
    bool IsDead() const { return _health <= 0; }

    Boss& Owner;
    const double MaxHealth, WeakPointMultiplier;
    Subject<> OnDamageTaken, OnDied;

private:
    friend class Boss;
    double _health;
};

/// One large opponent of several parts. Its health is that of the main one.
class Boss : public IAttackData {
public:
    Boss(const BossData& data, const std::vector<double>& weakPointMultipliers);
    Boss(const Boss&) = delete;
    double Damage() const override { return _damage; }
    double Defense() const override { return _defense; }
    double MinDamageMultiplier() const override { return _minDamage; }
    double Health() const override { return MainPart.Health(); }
    double MaxHealth() const override { return MainPart.MaxHealth; }
    double GetHealthRatio() const { return MainPart.HealthRatio(); }
    std::vector<double> GetPartsRatio() const;
    bool IsDead() const { return MainPart.IsDead(); }
    /// Nothing hurts it any more.
    void Protect() { _isProtected = true; }

    BossPart MainPart;
    std::vector<std::unique_ptr<BossPart>> WeakParts;
    Subject<> OnHealthChanged, OnDied;

private:
    friend class BossPart;
    void Take(double damage, BossPart& part);
    const double _damage, _defense, _minDamage;
    bool _isProtected = false;
};
