#pragma once
#include "combat/ship/Hits.h"

class ShipPresenter;

/// What hits between the player's ship and enemies come to. Each mode's resolver asks these for what is tagged "Enemy"
/// and "Ship".
namespace EnemyHits {
/// The ship's drill bites one; whoever lives bites back. A kill charges the weapons.
ShipDamageResolverResult Drill(const EntityDamageParameters& ship, const Object& hit, double energyOfKill = 1);
/// A weapon hits one. No defence helps against it.
WeaponDamageResolverResult Shoot(const WeaponDamageParameters& weapon, const Object& hit);
/// An enemy, or whatever `source` names, reaches the ship.
ShipDamageResolverResult Reach(ShipPresenter& ship, const EntityDamageParameters& attacker,
                               std::string_view source = "Enemy");
}  // namespace EnemyHits
