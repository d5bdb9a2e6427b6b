/*
 * Holds the drop weights of chests by column, one row for a chest_id and one vector for a weight.
 * Artifact chests have a table of their own because their columns differ.
 */
#pragma once
#include "app/sheets/Cells.h"

struct ChestsConfig_ArtifactChestsWeights {
    std::vector<std::string> chest_id;
    /* Rarities come in pairs here, one weight plain and one for shards. Nothing in the struct
       holds the weights of a row to a fixed total. */
    std::vector<double> shards_amount, rare_weight, rare_weight_shards, epic_weight, epic_weight_shards,
        legendary_weight, legendary_weight_shards;
    std::vector<StringDoubleList> guaranteed_rewards;
    SHEET(ChestsConfig_ArtifactChestsWeights, chest_id, shards_amount, rare_weight, rare_weight_shards, epic_weight,
          epic_weight_shards, legendary_weight, legendary_weight_shards, guaranteed_rewards)
};

struct ChestsConfig_ChestsWeights {
    std::vector<std::string> chest_id;
    std::vector<double> common_weight, uncommon_weight, rare_weight, epic_weight, epic_s_weight, legendary_weight,
        legendary_s_weight;
    /* Pairs of name and number, without the kind that StringStringDoubleList cells put first. */
    std::vector<StringDoubleList> guaranteed_rewards;
    SHEET(ChestsConfig_ChestsWeights, chest_id, common_weight, uncommon_weight, rare_weight, epic_weight, epic_s_weight,
          legendary_weight, legendary_s_weight, guaranteed_rewards)
};
