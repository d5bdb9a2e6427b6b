#include "persistence/records/Planets.h"

#include "persistence/records/Kept.h"

KEPT(PlanetsSave)
