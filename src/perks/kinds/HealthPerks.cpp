#include "perks/service/PerkFactory.h"

void OfferHealthPerks(PerkKinds&) {}
