#pragma once
#include "drilling/stones/PlanetObjects.h"

struct CoreData;
class IShipStatsProxy;
class Random;

/// The core and the enemies of the campaign hit back in proportion to the ship: (damage + defence + health / 10) / 3,
/// in parts of a new ship's.
double GetPowerMultiplier(const IShipStatsProxy& ship);

/// The core of a level, with what it will pay once it breaks.
CoreValues RollCore(const CoreData& level, const IShipStatsProxy& ship, Random& random);
