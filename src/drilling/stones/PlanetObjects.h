#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"

/// One stone of a ring. Whoever hits it has settled its defence before.
class Resource {
public:
    Resource(ResourceType type, double maxHealth, double resourceAmount, double minDamageMultiplier, int layer,
             Vec2 position)
        : ResourceType(type),
          MaxHealth(maxHealth),
          CurrentHealth(maxHealth),
          ResourceAmount(resourceAmount),
          MinDamageMultiplier(minDamageMultiplier),
          Layer(layer),
          Position(position) {}

    bool IsDead() const { return CurrentHealth <= 0; }
    /// What it really took: never more than is left of it.
    double TakeDamage(double damage);
    /// So much of its yield does this damage mine.
    double GetResourceAmount(double damage) const { return ResourceAmount * (damage / MaxHealth); }

    const ::ResourceType ResourceType;
    const double MaxHealth;
    double CurrentHealth;
    const double ResourceAmount;  // when all of it is mined
    const double MinDamageMultiplier;
    const int Layer;  // 0 is the outermost ring
    const Vec2 Position;
};

struct CoreValues {
    int PlanetId = 0;
    double MaxHealth = 1, Size = 1, Defense = 1;
    ResourceType Resource = ResourceType::Blueprint1;  // what it pays when it breaks
    double ResourceAmount = 0, CoreShipOrbsQuantity = 0;
    double MinDamageMultiplier = 0.1, Damage = 0, CoreWeaponResistance = 1;
};
/// The core of a level.
class Core {
public:
    explicit Core(const CoreValues& values) : Values(values), Health(values.MaxHealth) {}

    double GetHealthRatio() const { return Health.Get() / Values.MaxHealth; }
    bool IsDead() const { return Health.Get() <= 0; }
    /// It loses the damage divided by its defence. The answer is the damage before that, up to the health it had.
    double TakeDamage(double damage);
    /// A broken core stays broken.
    void ApplyHeal(double amount);

    const CoreValues Values;
    Observable<double> Health;
};
