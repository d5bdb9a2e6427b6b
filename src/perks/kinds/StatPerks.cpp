#include "perks/kinds/Applier.h"

namespace {
/// Lends all that its row has, for the rest of the run.
struct StatPerk : BonusPerk {
    StatPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) { Lend(ship); });
        ForEachWeapon([this](IWeaponPerkHandler& weapon) { Lend(weapon); });
    }
};

struct PowerfulExplosions : BonusPerk {
    PowerfulExplosions(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachMatchingWeapon([this](IWeaponPerkHandler& weapon) { Lend(weapon); });
    }
};

/// Heals as much as it adds.
struct MaxHealthPerk : BonusPerk {
    MaxHealthPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        if (!Has(PerkStatType::ShipMaxHealthPercentage)) return;
        ForEachShip([this](IShipPerkHandler& ship) {
            if (Services.IsFirstTimeApplied) ship.ApplyEmergencyHeal(Share(PerkStatType::ShipMaxHealthPercentage));
            Lend(ship);
        });
    }
};

struct MaxHealthWithFullRecoveryPerk : BonusPerk {
    MaxHealthWithFullRecoveryPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) {
            Lend(ship);
            if (Services.IsFirstTimeApplied) ship.ApplyEmergencyHeal(1);
        });
    }
};

/// Gives up a part of the full health for something else. The health that the ship has now stays, as far as it fits.
struct HealthTradePerk : BonusPerk {
    HealthTradePerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) {
            const double maxHealth = ship.GetMaxHealth(), health = maxHealth * ship.GetHealthRatio();
            Lend(ship);
            if (Services.IsFirstTimeApplied && maxHealth > 0)
                ship.ApplyHeal((1 - ship.GetMaxHealth() / maxHealth) * health);
        });
        ForEachWeapon([this](IWeaponPerkHandler& weapon) { Lend(weapon); });
    }
};

/// Shows that the planet favours this ship. What it gives comes from elsewhere.
struct ShipPlanetBonusEmptyPerk : BonusPerk {
    ShipPlanetBonusEmptyPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        // ship and interface may still be in the making
        CompositeDisposable += EveryFrame().First().Subscribe([this] { _icon.Show(Services.Vfx, PerkData.Type); });
    }

private:
    StatusIcon _icon;
};
}  // namespace

void OfferStatPerks(PerkKinds& kinds) {
    using enum PerkType;
    kinds.Add<StatPerk>({CriticalDamage,      CriticalDamage1, CriticalRate,     CriticalRate1,
                         StrongerDrill,       StrongerDrill1,  StrongerDrill2,   StrongerDefence,
                         StrongerDefence1,    MovementSpeed,   MovementSpeed1,   AgileAttacks,
                         WeaponDamage,        WeaponDamage1,   WeaponDamage2,    WeaponPrioritization,
                         DrillPrioritization, GlassCannon,     EnergyEfficiency, WeaponChargeRate,
                         WeaponFireRate,      SmarterAiming,   SmallerBullets,   LuckyDodge,
                         LuckyDodge1,         HeavyFire,       Swiftness});
    kinds.Add<::PowerfulExplosions>({PerkType::PowerfulExplosions});
    kinds.Add<MaxHealthPerk>({MaxHealth});
    kinds.Add<MaxHealthWithFullRecoveryPerk>({MaxHealth1, MaxHealth2});
    kinds.Add<HealthTradePerk>({HealthTrade, MajorHealthTrade, DamageTrade});
    kinds.Add<ShipPlanetBonusEmptyPerk>(
        {OrganicPlanetStatBoost, DiamondPlanetStatBoost, ToxicPlanetStatBoost, IcePlanetStatBoost});
}
