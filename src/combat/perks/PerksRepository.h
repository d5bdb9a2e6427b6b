#pragma once
#include "engine/core/OrderedMap.h"
#include "power/PerkTypes.h"

/// The perks of the present run. It lives as long as the game, so that they go from level to level.
class IPerksRepository {
public:
    using Counters = OrderedMap<std::string, double>;
    /// In order of activation.
    void SetPerks(std::vector<PerkType> perks) { _activatedPerkTypes = std::move(perks); }
    const std::vector<PerkType>& GetPerks() const { return _activatedPerkTypes; }

    /// What a perk must remember when the run goes on, by the name of its type: 1 when it can do its work no more.
    void SetActivePerkCounter(const std::string& key, double value) { _activePerksCounter[key] = value; }
    double GetActivePerkCounter(std::string_view key) const { return _activePerksCounter.Get(key); }
    void SetAllActivePerksCounters(Counters counters) { _activePerksCounter = std::move(counters); }
    const Counters& GetAllActivePerksCounters() const { return _activePerksCounter; }

    /// Level-ups whose perk is still to be chosen.
    void IncreasePendingLevels(int by) { _pendingLevels += by; }
    int GetPendingLevels() const { return _pendingLevels; }

    void ResetAll() {
        _pendingLevels = 0;
        _activatedPerkTypes.clear();
        _activePerksCounter.Clear();
    }

private:
    std::vector<PerkType> _activatedPerkTypes;
    Counters _activePerksCounter;
    int _pendingLevels = 0;
};
