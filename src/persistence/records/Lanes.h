#pragma once
#include "persistence/SaveDictionary.h"

/// One level of a lane of rewards: free, premium and premium plus.
struct RewardLaneLevelSave {
    bool Unlocked = false;
    int StateNormal = 0, StatePremium = 0, StatePremiumPlus = 0;
    FIELDS(Unlocked, StateNormal, StatePremium, StatePremiumPlus)
};
struct RewardLaneSave {
    bool IsPremium = false, IsPremiumPlus = false;
    SaveDictionary<int, RewardLaneLevelSave> Levels;
    /// A fresh one, not stored, where there is none.
    RewardLaneLevelSave GetLevel(int level) const { return Levels.GetValueOrDefault(level); }
    FIELDS(IsPremium, IsPremiumPlus, Levels)
};
