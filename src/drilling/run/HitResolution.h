#pragma once
#include "combat/ship/Hits.h"

class Core;
class IPlanetModeEvents;
class QuestCountersEvents;
class IResourceHarvestService;
class ShipGameEvents;
class ShipService;

/// How drills and bodies hurt in the runs. Stones and cores answer each hit with a share of their own health, enemies
/// that live with their bite.
class CampaignShipDamageResolver : public IShipDamageResolver {
public:
    CampaignShipDamageResolver(IResourceHarvestService& harvest, ShipService& ship, ShipGameEvents& shipEvents,
                               IPlanetModeEvents& planetEvents, QuestCountersEvents& quests)
        : _harvest(harvest), _ship(ship), _shipEvents(shipEvents), _planetEvents(planetEvents), _quests(quests) {}
    void Initialize();
    void Dispose() { _subscriptions.Dispose(); }

    std::vector<ShipDamageResolverResult> ApplyDrillDamage(const EntityDamageParameters& parameters,
                                                           HitObjects hits) override;
    std::vector<ShipDamageResolverResult> ApplyBodyDamage(const EntityDamageParameters& parameters,
                                                          HitObjects hits) override;
    /// What a stone or core gives back: of its health, less what the ship's defence stops, the share that the hit took
    /// away; never less than its floor.
    static double CalculateReturnDamage(double targetMinDamageMultiplier, double targetMaxHealth,
                                        double shipTotalDefense, double effectiveDamage, double damage,
                                        double shipDamageReduction);

private:
    ShipDamageResolverResult HitStone(const EntityDamageParameters& parameters, Object& hit);
    ShipDamageResolverResult HitCore(const EntityDamageParameters& parameters, Object& hit);
    static ShipDamageResolverResult BumpIntoCore(const EntityDamageParameters& parameters, const Core& core);
    void ReportStones();
    IResourceHarvestService& _harvest;
    ShipService& _ship;
    ShipGameEvents& _shipEvents;
    IPlanetModeEvents& _planetEvents;
    QuestCountersEvents& _quests;
    double _totalStonesDestroyedAmount = 0;  // not reported yet
    Subscriptions _subscriptions;
};

/// How weapons hurt in the runs. Nothing answers them.
class CampaignWeaponDamageResolver : public IWeaponDamageResolver {
public:
    explicit CampaignWeaponDamageResolver(IResourceHarvestService& harvest) : _harvest(harvest) {}
    std::vector<WeaponDamageResolverResult> ApplyDamage(const WeaponDamageParameters& parameters,
                                                        HitObjects hits) override;

private:
    WeaponDamageResolverResult Hit(const WeaponDamageParameters& parameters, Object& hit);
    IResourceHarvestService& _harvest;
};
