/*
 * Gives the list of rewards for a card's id.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GiftCardsConfig_Content {
    std::vector<std::string> id;
    std::vector<StringStringDoubleList> reward;
    SHEET(GiftCardsConfig_Content, id, reward)
};
