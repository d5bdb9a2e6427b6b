#pragma once
#include "prompts/PromptModel.h"

/// Which ship the window sells.
struct ShipIapOfferParameters : PromptPopupParameters {
    std::string ShipId;
};
