#pragma once
#include "combat/ship/Hits.h"

class ShipPresenter;

/// What hits between the player's ship and a boss come to, for whatever is tagged "Boss". Each mode's resolver asks
/// these.
namespace BossHits {
/// Shares of a hit that belong to the mode.
struct Rules {
    double leastDamage = 0.1;   // of the ship's damage: no defence stops that
    double weaponFactor = 0.1;  // weapons are for stones and foes
    double energyOfHit = 50;    // for the ship's weapons
};
/// The drill bites a part, which always answers and throws the ship back.
ShipDamageResolverResult Drill(const EntityDamageParameters& ship, const Object& hit, const Rules& rules);
/// The hull runs into it: that hurts nobody but the ship. Nothing for what is no part of a boss.
std::optional<ShipDamageResolverResult> Bump(const EntityDamageParameters& ship, const Object& hit);
/// All that bodies do to one another: whatever reaches the ship, and what its hull runs into.
std::vector<ShipDamageResolverResult> Touch(ShipPresenter* ship, const EntityDamageParameters& by, HitObjects hits,
                                            std::string_view source);
WeaponDamageResolverResult Shoot(const WeaponDamageParameters& weapon, const Object& hit, const Rules& rules);
}  // namespace BossHits
