#include "perks/kinds/Applier.h"

namespace {
/// Matching weapons fire in one more way, and get what else its row has for them.
struct ActivateFireModePerk : BonusPerk {
    ActivateFireModePerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachMatchingWeapon([this](IWeaponPerkHandler& weapon) {
            Lend(weapon);
            weapon.ActivateFireMode(PerkData);
        });
    }
};

/// Fires so instead of as the weapon did.
struct ReplaceFireModePerk : BonusPerk {
    ReplaceFireModePerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachMatchingWeapon([this](IWeaponPerkHandler& weapon) {
            Lend(weapon);
            if (const int shots = int(Value(PerkStatType::WeaponShotAmount)))
                weapon.ApplyShotAmountBonus(*_shots.emplace_back(std::make_unique<Stat<int>>(shots, SourceName)));
            weapon.DeactivateFireMode(PerkType::Default);
            weapon.ActivateFireMode(PerkData);
        });
    }

private:
    std::vector<std::unique_ptr<Stat<int>>> _shots;
};

/// Its radius makes the weapon's own explosions larger. For other modes that stat is the size of theirs.
struct SuperRocketPerk : BonusPerk {
    SuperRocketPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachMatchingWeapon([this](IWeaponPerkHandler& weapon) {
            Lend(weapon);
            if (const double radius = Share(PerkStatType::WeaponExplosionRadiusPercentage))
                weapon.ApplyExplosionRadiusMultiplier(NewSource(radius));
            weapon.ActivateFireMode(PerkData);
        });
    }
};
}  // namespace

void OfferFireModePerks(PerkKinds& kinds) {
    using enum PerkType;
    kinds.Add<ActivateFireModePerk>({BiggerBlades, FirstStrike, RampingDamage, SideRockets, WideSweeps,
                                     SecondaryFlamethrower, VibratingBlades, ChainReaction, DuplicateBlades,
                                     ShootingBlades, ClusterBombs, ConcentratedHeat, ExplosiveBullets, LaserBurst,
                                     MoreBarrels});
    kinds.Add<ReplaceFireModePerk>({FireBalls, RotatingLaser, Shotgun});
    kinds.Add<SuperRocketPerk>({SuperRocket});
}
