#pragma once
#include "economy/rewards/RewardCards.h"
#include "engine/ui/Cards.h"
#include "events/expeditions/Expeditions.h"
#include "events/expeditions/Statue.h"
#include "ui/popups/PopupParameters.h"

class PopupService;

struct ExpeditionChooseShipsParameters : PopupParameters {
    explicit ExpeditionChooseShipsParameters(std::string id) : ExpeditionId(std::move(id)) {}
    std::string ExpeditionId;
};

/// How far the statue is from its next level.
void ShowStatueProgress(const ExpeditionStatueService& statue, Bar& bar, Label& text);
/// Explains expeditions and their statue, under a title that fits where it was asked.
void ShowExpeditionsInfo(PopupService& popups, std::string_view titleKey);
inline const RarityLook& LookOf(Rarity rarity) { return RarityLook::Of(NameOf(rarity)); }
