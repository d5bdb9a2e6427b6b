#include "perks/service/PerkFactory.h"

void OfferShieldPerks(PerkKinds&) {}
