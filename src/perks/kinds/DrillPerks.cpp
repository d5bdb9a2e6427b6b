#include "perks/service/PerkFactory.h"

void OfferDrillPerks(PerkKinds&) {}
