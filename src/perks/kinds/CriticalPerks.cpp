#include "perks/kinds/Reactions.h"

namespace {
/// What gear gives for critical hits: a short boost of nearly everything, and with luck a shield.
struct CriticalItemPerk : BoostPerk {
    CriticalItemPerk(const ::PerkData& data, const PerkServices& services)
        : BoostPerk(data, services, 2), _drillDamage(NewSource(0)) {
        ForEachShip([this](IShipPerkHandler& ship) { ship.ApplyTrueDamageMultiplier(_drillDamage); });
        OnCriticalHit([this](const CriticalHitData& hit) {
            if (ShieldLeft() < 1 && Services.Dice.Chance(0.05)) GiveShield(*hit.ShipPerkHandler);
            Boost();
        });
    }

private:
    void SetBonuses(double part) override {
        BoostPerk::SetBonuses(part);
        _drillDamage.ChangeValue(Share(PerkStatType::WeaponDamagePercentage) * part);  // the drill gets the same
    }
    Stat<double>& _drillDamage;
};

// The others bring critical hits along: a new player's ship has none.

struct CriticalBoostPerk : DamageBoostPerk {
    CriticalBoostPerk(const ::PerkData& data, const PerkServices& services)
        : DamageBoostPerk(data, services, services.Events.OnCriticalHit.Signal()) {
        ForEachShip([this](IShipPerkHandler& ship) { Lend(ship, PerkStatType::ShipCriticalRatePercentage); });
    }
};

struct CriticalExplosionPerk : ReactingPerk {
    CriticalExplosionPerk(const ::PerkData& data, const PerkServices& services) : ReactingPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) { Lend(ship); });
        OnCriticalHit([this](const CriticalHitData& hit) {
            Explode(*hit.ShipPerkHandler, hit.TargetPosition, hit.SiphonedHealth);
        });
    }
};

struct CriticalLifeStealPerk : ReactingPerk {
    CriticalLifeStealPerk(const ::PerkData& data, const PerkServices& services) : ReactingPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) { Lend(ship); });
        OnCriticalHit([this](const CriticalHitData& hit) {
            hit.ShipPerkHandler->ApplyHeal(hit.SiphonedHealth * Share(PerkStatType::ShipHealthSiphonPercentage));
        });
    }
};
}  // namespace

void OfferCriticalPerks(PerkKinds& kinds) {
    kinds.Add<CriticalItemPerk>({PerkType::ItemCritical});
    kinds.Add<CriticalBoostPerk>({PerkType::CriticalBoost});
    kinds.Add<CriticalExplosionPerk>({PerkType::CriticalExplosions});
    kinds.Add<CriticalLifeStealPerk>({PerkType::CriticalLifeSteal});
}
