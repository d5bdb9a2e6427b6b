/*
 * Holds perks, their rarity weights and the experience that levels need, by column. The rarity of
 * a row in Perks finds its weight in RarityChance.
 */
#pragma once
#include "app/sheets/Cells.h"

struct GameplayPerksConfig_Experience {
    std::vector<int> level;
    std::vector<double> total_experience;
    SHEET(GameplayPerksConfig_Experience, level, total_experience)
};

struct GameplayPerksConfig_Perks {
    std::vector<std::string> type, rarity;
    std::vector<StringDoubleList> perks;
    std::vector<StringList> tags;
    /* std::vector<bool> packs its elements as bits, so indexing gives a proxy and not a bool&. */
    std::vector<bool> is_unique;
    SHEET(GameplayPerksConfig_Perks, type, rarity, perks, tags, is_unique)
};

struct GameplayPerksConfig_PlanetPerks {
    std::vector<std::string> type;
    std::vector<StringDoubleList> perks;
    SHEET(GameplayPerksConfig_PlanetPerks, type, perks)
};

/* Unlike Experience, rows here need planet_id as well as level to be told apart. */
struct GameplayPerksConfig_PlayerLevel {
    std::vector<int> planet_id, level;
    std::vector<double> total_experience;
    SHEET(GameplayPerksConfig_PlayerLevel, planet_id, level, total_experience)
};

struct GameplayPerksConfig_RarityChance {
    std::vector<std::string> rarity;
    std::vector<float> weight;
    SHEET(GameplayPerksConfig_RarityChance, rarity, weight)
};
