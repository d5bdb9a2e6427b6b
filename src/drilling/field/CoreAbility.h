#pragma once
#include "combat/attacks/BossAttacks.h"
#include "drilling/stones/PlanetObjects.h"
#include "engine/core/OrderedMap.h"

class FightEvents;
class ShipGameEvents;

/// The numbers with which a core strikes.
class CoreAttackData : public IAttackData {
public:
    explicit CoreAttackData(const Core& core) : _core(core) {}
    double Damage() const override { return _core.Values.Damage; }
    double Defense() const override { return _core.Values.Defense; }
    double MinDamageMultiplier() const override { return _core.Values.MinDamageMultiplier; }
    double Health() const override { return _core.Health.Get(); }
    double MaxHealth() const override { return _core.Values.MaxHealth; }

private:
    const Core& _core;
};

/// Which template holds the attacks of an ability.
struct AbilityConfig {
    OrderedMap<std::string, std::string> Abilities;
    FIELDS(Abilities)
};

/// Attacks while the ship flies and the core burns, and again after each revive.
class AbilityTrigger : public Component {
public:
    NEEDS(_ship, _fight)
    /// The data outlives it.
    void Initialize(const IAttackData& attackData);
    virtual void StartTrigger() = 0;
    virtual void StopTrigger() = 0;

protected:
    std::vector<BossAttack*> Abilities;

private:
    ShipGameEvents* _ship = nullptr;
    FightEvents* _fight = nullptr;
    Subscriptions _subscriptions;
};

void RegisterCoreAbilities();
