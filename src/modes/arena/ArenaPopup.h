#pragma once
#include "engine/core/Fields.h"
#include "ui/popups/PopupParameters.h"

/// Names and badges of the leagues: assets/config/ArenaLeagueVisualConfig.json.
struct ArenaLeagueVisualConfig {
    struct LeagueViewInfo {
        std::string LocalizationTag, Icon;
        FIELDS(LocalizationTag, Icon)
    };
    OrderedMap<int, LeagueViewInfo> LeagueViewDictionary;
    FIELDS(LeagueViewDictionary)
    /// "No league yet" for one that nobody knows.
    const LeagueViewInfo& GetLeagueById(int id) const;
};

/// The old league and the new one, up or down.
struct ArenaFightChangeLeagueParameters : PopupParameters {
    ArenaFightChangeLeagueParameters(int before, int after) : LeagueBefore(before), LeagueAfter(after) {}
    int LeagueBefore, LeagueAfter;
};
