#pragma once
class Container;
class Engine;

/// What playtests may ask of a fight, like ship.health and run.level, and their commands "strengthen LEVELS" and
/// "pilot".
void OfferRunProbes(Engine& engine);

/// For tests and tools: so many levels of Damage, Defence and Health each, cheapest first, for nothing. They count from
/// the next level's beginning.
void GiveUpgrades(Container& services, int levels);
