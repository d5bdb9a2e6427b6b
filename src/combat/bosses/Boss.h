#pragma once
#include "combat/ship/Hits.h"
#include "engine/core/Stream.h"

class Boss;

/// How strong a boss is for as long as this much health lasts.
struct BossStage {
    double MaxHealth = 1, BossDamage = 0, BossDefense = 0;
};

/// What a fight begins with. The two ratios are what earlier ones have left.
struct BossData {
    std::string BossId;
    double MaxHealth = 1, HealthRatio = 1;
    double PartsMaxHealth = 1;             // of all weak parts together
    std::vector<double> PartsHealthRatio;  // in their order; those missing are whole
    double BossDamage = 0, BossDefense = 0, MinDamage = 0;
    /// With stages it cannot be killed: the next one follows at full health, and the last one over and over. Nothing
    /// breaks off then.
    std::vector<BossStage> Stages;
    int Stage = 0;  // the present one
};

/// The main part, or a weak one, which hits hurt more.
class BossPart {
public:
    BossPart(Boss& boss, double maxHealth, double healthRatio, double weakPointMultiplier)
        : Owner(boss),
          WeakPointMultiplier(weakPointMultiplier),
          _maxHealth(maxHealth),
          _health(maxHealth * std::clamp(healthRatio, 0.0, 1.0)) {}
    /// Never more than it has left. What a weak part loses, the boss loses with it.
    void TakeDamage(double damage);
    double Health() const { return _health; }
    double MaxHealth() const { return _maxHealth; }
    double HealthRatio() const { return _maxHealth > 0 ? _health / _maxHealth : 0; }
    bool IsDead() const { return _health <= 0; }

    Boss& Owner;
    const double WeakPointMultiplier;
    Subject<> OnDamageTaken, OnDied;

private:
    friend class Boss;
    double _maxHealth, _health;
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
    double MaxHealth() const override { return MainPart.MaxHealth(); }
    double GetHealthRatio() const { return MainPart.HealthRatio(); }
    std::vector<double> GetPartsRatio() const;
    bool IsDead() const { return MainPart.IsDead(); }
    int GetStage() const { return _stage; }
    /// All that it took in this fight.
    double GetTotalDamage() const { return _totalDamage; }
    /// Nothing hurts it any more.
    void Protect() { _isProtected = true; }

    BossPart MainPart;
    std::vector<std::unique_ptr<BossPart>> WeakParts;
    Subject<> OnHealthChanged, OnDied;

private:
    friend class BossPart;
    void Take(double damage, BossPart& part);
    void Endure(double damage);
    double _damage, _defense;
    const double _minDamage;
    const std::vector<BossStage> _stages;
    int _stage;
    double _totalDamage = 0;
    bool _isProtected = false;
};
