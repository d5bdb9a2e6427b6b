#include "perks/service/PerkFactory.h"

void OfferCriticalPerks(PerkKinds&) {}
