#pragma once
#include "engine/core/Enum.h"

ENUM(MonthlyPassCardType, Small, Large, Adventure)
ENUM(MonthlyPassBonusType, ResourceIncome = 0, FreeRevive = 4, FreePerkReroll = 5, BonusAdventureTickets = 6,
     AdventureTimeScale = 7, AdventuresMaterialMultiplier = 8)

/// What the monthly cards add to other features.
class IMonthlyPassQuery {
public:
    virtual ~IMonthlyPassQuery() = default;
    virtual bool IsCardActive(MonthlyPassCardType card) const = 0;
    /// Of all active cards together.
    virtual double GetBonusAmount(MonthlyPassBonusType type) const = 0;
    /// What this one adds, or would add.
    virtual double GetBonusAmount(MonthlyPassBonusType type, MonthlyPassCardType card) const = 0;
};
