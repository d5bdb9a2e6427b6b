#include "perks/service/PerkFactory.h"

void OfferStatPerks(PerkKinds&) {}
