#include "perks/service/PerkFactory.h"

void OfferCorePerks(PerkKinds&) {}
