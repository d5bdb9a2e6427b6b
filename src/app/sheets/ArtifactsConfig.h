/*
 * Holds the balance tables of artifacts and their sets by column, so one row is the same index in
 * the vectors of a struct. Both artifact tables carry artifact_id and both set tables carry
 * set_id, which is how rows of one find rows of the other.
 */
#pragma once
#include "app/sheets/Cells.h"

struct ArtifactsConfig_ArtifactBase {
    std::vector<std::string> artifact_id, rarity;
    SHEET(ArtifactsConfig_ArtifactBase, artifact_id, rarity)
};

/* Rows differ by artifact_id and artifact_level together, so the id alone doesn't pick one. */
struct ArtifactsConfig_ArtifactStats {
    std::vector<std::string> artifact_id;
    std::vector<int> artifact_level;
    std::vector<StringDoubleList> base_stats, special_stats, artifact_upgrade_prices;
    SHEET(ArtifactsConfig_ArtifactStats, artifact_id, artifact_level, base_stats, special_stats,
          artifact_upgrade_prices)
};

struct ArtifactsConfig_SetStats {
    std::vector<std::string> set_id;
    std::vector<int> artifact_level;
    std::vector<StringDoubleList> set_stats;
    SHEET(ArtifactsConfig_SetStats, set_id, artifact_level, set_stats)
};

struct ArtifactsConfig_SetsBase {
    std::vector<std::string> set_id;
    /* A list in one cell, so a single row can name several artifacts of the set. */
    std::vector<StringList> artifact_ids;
    SHEET(ArtifactsConfig_SetsBase, set_id, artifact_ids)
};
