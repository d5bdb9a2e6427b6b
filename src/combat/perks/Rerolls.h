#pragma once
#include "engine/core/OrderedMap.h"

/// How often the player may ask for other perks: once for an ad in each run, and before that as often as passes and
/// offers grant.
class GameplayPerkRerollService {
public:
    static constexpr int PaidRerolls = 1;
    void AddBonusFreeReroll(const std::string& sourceId, int amount) { _bonusFreeReroll[sourceId] += amount; }
    void RemoveBonusFreeReroll(const std::string& sourceId) { _bonusFreeReroll.Remove(sourceId); }
    /// A new run.
    void Reset() { _rerollsUsed = 0; }
    /// A run goes on.
    void RestoreRerollsUsed(int rerollsUsed) { _rerollsUsed = rerollsUsed; }
    int GetRerollsUsed() const { return _rerollsUsed; }
    void RerollUsed() { _rerollsUsed++; }
    bool CanFreeReroll() const { return _rerollsUsed < FreeRerolls(); }
    int GetRerollsLeft() const { return std::max(0, FreeRerolls() + PaidRerolls - _rerollsUsed); }

private:
    int FreeRerolls() const {
        int sum = 0;
        for (const auto& [source, amount] : _bonusFreeReroll) sum += amount;
        return sum;
    }
    OrderedMap<std::string, int> _bonusFreeReroll;
    int _rerollsUsed = 0;
};
