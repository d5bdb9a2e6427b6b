#pragma once
#include "events/vault/DigEvent.h"
#include "store/offers/OfferCard.h"

class Image;

/// Whether a vault is open. Whoever comes too late reads it.
bool CanOpenVault(const DigEventService& event);
/// The best of a vault, as large as it is good: a ship, or what came in its place.
void ShowBest(Image& picture, const RewardData& reward, const RewardViewService& views);
/// What the window of offers sells; last of all, what it gives for a film.
OfferPopupParameters GetDigOffers(const DigEventService& event, DigOffersService& offers);
