#include "perks/service/PerkFactory.h"

void OfferFireModePerks(PerkKinds&) {}
