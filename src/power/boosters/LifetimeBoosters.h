#pragma once
#include "engine/core/Enum.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Text.h"

ENUM(LifetimeBoosterType, ResourceMultiplier, PassiveIncomeMultiplier, PassiveIncomeTime)

/// Multipliers that a purchase switches on for good. Nothing is saved: whoever knows the purchases activates them again
/// at each start.
class LifetimeBoosterService {
public:
    /// 1 until it is active. Times are milliseconds.
    double GetBooster(LifetimeBoosterType type) const {
        const double active = ActiveValue(type);
        return _active.Contains(type) ? active : 1;
    }
    void ActivateBooster(LifetimeBoosterType type) { _active[type] = ActiveValue(type); }

private:
    static double ActiveValue(LifetimeBoosterType type) {
        switch (type) {
            case LifetimeBoosterType::ResourceMultiplier:
            case LifetimeBoosterType::PassiveIncomeMultiplier: return 2;
            case LifetimeBoosterType::PassiveIncomeTime: return 7 * 86400 * 1000.0;
        }
        throw std::out_of_range(Format("Booster type {0} not found.", {int(type)}));
    }
    OrderedMap<LifetimeBoosterType, double> _active;
};
