#pragma once
#include "persistence/SaveDictionary.h"

/// A run that was interrupted. Perks are numbers of PerkType.
struct CampaignRunSave {
    bool IsInProgress = false;
    int PlanetId = 0, LastLevelCleared = 0, PreviousMaxLevelReached = 0, StartLevel = 0, PlayerLevel = 0,
        RevivesUsed = 0;
    double ShipHealthPercent = 0, Exp = 0;
    std::optional<std::vector<int>> Perks;
    std::optional<SaveDictionary<std::string, double>> ActivePerksCounter;
    int RerollsUsed = 0;
    std::optional<SaveDictionary<std::string, double>> LevelResourceCounter;
    float TimePlayed = 0;
    FIELDS(IsInProgress, PlanetId, LastLevelCleared, PreviousMaxLevelReached, StartLevel, PlayerLevel, RevivesUsed,
           ShipHealthPercent, Exp, Perks, ActivePerksCounter, RerollsUsed, LevelResourceCounter, TimePlayed)
};

/// Progress in one mode. Keys are planet ids; milestone states are numbers of RewardLineMilestoneState.
struct PlanetModeSave {
    int SelectedPlanetId = 0, LastUnlockedPlanetId = 0;
    SaveDictionary<int, int> Level, LayerReached, BestTime;
    SaveDictionary<int, bool> UnlockedIntroduced;
    SaveDictionary<int, std::vector<int>> MilestoneStates;
    FIELDS(SelectedPlanetId, LastUnlockedPlanetId, Level, LayerReached, BestTime, UnlockedIntroduced, MilestoneStates)
};

/// The normal mode's progress stands in the record itself, the hard mode's below it.
struct PlanetsSave : PlanetModeSave {
    int DeathCountSinceUniqueCoreDestroyed = 0, SelectedMode = 0;
    struct CampaignRunSave CampaignRunSave;
    std::optional<int> CampaignRunMode;  // in which it began; older saves do not know
    PlanetModeSave HardMode;
    FIELDS_WITH(PlanetModeSave, DeathCountSinceUniqueCoreDestroyed, SelectedMode, CampaignRunSave, CampaignRunMode,
                HardMode)
};
