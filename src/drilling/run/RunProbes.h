#pragma once
class Container;
class Engine;

/// What playtests may ask of a fight, like ship.health, run.level and perks.count, and their commands "strengthen
/// LEVELS", "perk NAME", "choose" and "pilot".
void OfferRunProbes(Engine& engine);

/// For tests and tools: so many levels of Damage, Defence and Health each, cheapest first, for nothing. They count from
/// the next level's beginning.
void GiveUpgrades(Container& services, int levels);
