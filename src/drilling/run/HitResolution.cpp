#include "drilling/run/HitResolution.h"

#include "combat/enemies/EnemyView.h"
#include "combat/ship/ShipPresenter.h"
#include "drilling/field/CoreView.h"
#include "drilling/stones/ResourceHarvest.h"
#include "economy/quests/QuestCounters.h"
#include "planets/data/PlanetServices.h"

namespace {
double Effective(const EntityDamageParameters& p) { return p.Damage * p.DamageMultiplier * p.CriticalMultiplier; }
Core* LivingCore(const Object& hit) {
    const CoreView* view = hit.Get<CoreView>();
    Core* core = view ? view->GetCore() : nullptr;
    return core && !core->IsDead() ? core : nullptr;
}
Enemy* LivingEnemy(const Object& hit) {
    const EnemyView* view = hit.Get<EnemyView>();
    Enemy* enemy = view ? view->GetEnemy() : nullptr;
    return enemy && !enemy->IsDead() ? enemy : nullptr;
}
}  // namespace

void CampaignShipDamageResolver::Initialize() {
    _subscriptions += _shipEvents.OnShipDied.Subscribe([this](const ShipDiedEvent&) { ReportStones(); });
    _subscriptions += _planetEvents.OnCoreDestroyed().Subscribe([this](const CoreDestroyedEvent&) { ReportStones(); });
}

void CampaignShipDamageResolver::ReportStones() {
    _quests.OnStonesDestroyed.Raise(std::exchange(_totalStonesDestroyedAmount, 0));
}

std::vector<ShipDamageResolverResult> CampaignShipDamageResolver::ApplyDrillDamage(
    const EntityDamageParameters& parameters, HitObjects hits) {
    std::vector<ShipDamageResolverResult> results;
    for (Object* hit : hits) {
        if (hit->Tag() == "Enemy")
            results.push_back(HitEnemy(parameters, *hit));
        else if (hit->Tag() == "Resource")
            results.push_back(HitStone(parameters, *hit));
        else if (hit->Tag() == "Core")
            results.push_back(HitCore(parameters, *hit));
    }
    return results;
}

ShipDamageResolverResult CampaignShipDamageResolver::HitEnemy(const EntityDamageParameters& parameters, Object& hit) {
    Enemy* enemy = LivingEnemy(hit);
    if (!enemy) return {};
    const double dealt =
        std::max(parameters.MinDamageMultiplier * parameters.Damage, parameters.Damage - enemy->Defense) *
        parameters.DamageMultiplier * parameters.CriticalMultiplier;
    ShipDamageResolverResult result;
    result.EffectiveDamage = enemy->TakeDamage(dealt);
    result.IsDestroyed = enemy->IsDead();
    if (!result.IsDestroyed)
        result.ReturnDamage = parameters.DamageReductionMultiplier *
                              std::max(enemy->MinDamageMultiplier * enemy->Damage, enemy->Damage - parameters.Defense);
    result.TargetHealth = enemy->Health.Get();
    result.TargetMaxHealth = enemy->MaxHealth;
    result.TargetMinDamageMultiplier = enemy->MinDamageMultiplier;
    result.TargetId = enemy->EnemyTypeString;
    result.TargetType = "Enemy";
    result.GeneratedEnergy = result.IsDestroyed ? 1 : 0;
    return result;
}

ShipDamageResolverResult CampaignShipDamageResolver::HitStone(const EntityDamageParameters& parameters, Object& hit) {
    const auto [stone, taken] = _harvest.HarvestResource(hit, Effective(parameters));
    ShipDamageResolverResult result;
    result.EffectiveDamage = taken;
    if (!stone) return result;
    result.IsDestroyed = stone->IsDead();
    if (result.IsDestroyed) _totalStonesDestroyedAmount++;
    result.ReturnDamage = CalculateReturnDamage(stone->MinDamageMultiplier, stone->MaxHealth, parameters.Defense, taken,
                                                parameters.Damage, parameters.DamageReductionMultiplier);
    result.TargetHealth = stone->CurrentHealth;
    result.TargetMaxHealth = stone->MaxHealth;
    result.TargetMinDamageMultiplier = stone->MinDamageMultiplier;
    result.TargetId = NameOf(stone->ResourceType);
    result.TargetType = "Resource";
    result.GeneratedEnergy = result.IsDestroyed ? 1 : 0;
    return result;
}

ShipDamageResolverResult CampaignShipDamageResolver::HitCore(const EntityDamageParameters& parameters, Object& hit) {
    Core* core = LivingCore(hit);
    if (!core) return {};
    const double taken = _harvest.HarvestCore(core, Effective(parameters));
    const CoreValues& values = core->Values;
    ShipDamageResolverResult result;
    result.IsDestroyed = core->IsDead();
    if (!result.IsDestroyed)
        result.ReturnDamage = CalculateReturnDamage(values.MinDamageMultiplier, values.MaxHealth, parameters.Defense,
                                                    taken, parameters.Damage, parameters.DamageReductionMultiplier);
    result.EffectiveDamage = taken;
    result.TargetHealth = core->Health.Get();
    result.TargetMaxHealth = values.MaxHealth;
    result.TargetMinDamageMultiplier = values.MinDamageMultiplier;
    result.TargetId = result.TargetType = "Core";
    return result;
}

double CampaignShipDamageResolver::CalculateReturnDamage(double targetMinDamageMultiplier, double targetMaxHealth,
                                                         double shipTotalDefense, double effectiveDamage, double damage,
                                                         double shipDamageReduction) {
    const double floor = targetMinDamageMultiplier * targetMaxHealth;
    const double share = targetMaxHealth > 0 ? std::min(damage, effectiveDamage) / targetMaxHealth : 0;
    return std::max(floor, (targetMaxHealth - shipTotalDefense) * share) * shipDamageReduction;
}

std::vector<ShipDamageResolverResult> CampaignShipDamageResolver::ApplyBodyDamage(
    const EntityDamageParameters& parameters, HitObjects hits) {
    std::vector<ShipDamageResolverResult> results;
    for (Object* hit : hits) {
        ShipDamageResolverResult result;
        if (hit->Tag() == "Core") {
            const CoreView* view = hit->Get<CoreView>();
            const Core* core = view ? view->GetCore() : nullptr;
            if (!core) continue;
            result.IsDestroyed = core->IsDead();
            result.ReturnDamage = result.EffectiveDamage = std::min(parameters.Damage, core->Health.Get());
            result.TargetHealth = core->Health.Get();
            result.TargetMaxHealth = core->Values.MaxHealth;
            result.TargetMinDamageMultiplier = core->Values.MinDamageMultiplier;
            result.TargetId = result.TargetType = "Core";
        } else if (ShipPresenter* ship = hit->Tag() == "Ship" ? _ship.GetShip() : nullptr) {
            const double damage =
                std::max(parameters.MinDamageMultiplier * parameters.Damage, parameters.Damage - ship->GetDefense()) *
                ship->GetDamageReductionMultiplier() * parameters.DamageMultiplier;
            ship->ApplyDirectDamage(damage, "Enemy");
            result.IsDestroyed = false;
            result.EffectiveDamage = damage;
            result.TargetHealth = ship->GetShipHealth();
            result.TargetMaxHealth = ship->GetShipMaxHealth();
            result.TargetMinDamageMultiplier = parameters.MinDamageMultiplier;
            result.TargetId = result.TargetType = "Ship";
        } else {
            continue;
        }
        results.push_back(result);
    }
    return results;
}

// ---- weapons

std::vector<WeaponDamageResolverResult> CampaignWeaponDamageResolver::ApplyDamage(
    const WeaponDamageParameters& parameters, HitObjects hits) {
    const double damage =
        parameters.BaseDamage + parameters.ShipDamage * parameters.DamageMultiplier * parameters.FireModeMultiplier;
    std::vector<WeaponDamageResolverResult> results;
    for (Object* hit : hits) results.push_back(Hit(damage, hit));
    return results;
}

WeaponDamageResolverResult CampaignWeaponDamageResolver::Hit(double damage, Object* hit) {
    if (!hit) return {};
    if (hit->Tag() == "Resource") {
        const auto [stone, taken] = _harvest.HarvestResource(*hit, damage);
        if (!stone) return {true, taken, 0, 0};
        return {stone->IsDead(), taken, stone->MinDamageMultiplier, stone->MaxHealth};
    }
    if (hit->Tag() == "Enemy") {
        Enemy* enemy = LivingEnemy(*hit);
        if (!enemy) return {};
        enemy->TakeDamage(damage);
        return {enemy->IsDead(), damage, enemy->MinDamageMultiplier, enemy->MaxHealth};
    }
    if (hit->Tag() == "Core") {
        Core* core = LivingCore(*hit);
        if (!core) return {};
        const CoreValues& values = core->Values;
        // the core divides by its defence once more: weapons are for stones and foes
        const double taken =
            _harvest.HarvestCore(core, damage * values.CoreWeaponResistance / std::max(values.Defense, 1e-9));
        return {core->IsDead(), taken, values.MinDamageMultiplier, values.MaxHealth};
    }
    return {};
}

void InstallHitResolution(Container& container) {
    container.Bind<CampaignShipDamageResolver>().As<IShipDamageResolver>();
    container.Bind<CampaignWeaponDamageResolver>().As<IWeaponDamageResolver>();
}
