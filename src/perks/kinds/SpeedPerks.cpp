#include "perks/service/PerkFactory.h"

void OfferSpeedPerks(PerkKinds&) {}
