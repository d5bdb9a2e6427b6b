#pragma once
#include "economy/conditions/Conditions.h"

/// What must be reached before something opens.
struct BaseUnlockConfig {
    ConditionList Conditions;
    FIELDS(Conditions)
};
/// assets/config/NAME.json, by its name. Throws for one that is missing or broken.
BaseUnlockConfig ReadGate(const std::string& name);
/// Payments in gems are hidden until it holds.
struct GemsUnlockConfig : BaseUnlockConfig {};

class FeatureUnlockService {
public:
    explicit FeatureUnlockService(IConditionFactory& factory) : _factory(factory) {}
    /// Stops at the first that does not hold: a wait behind it has not begun.
    bool IsUnlocked(const ConditionList& conditions, const IEntry& entry) const;
    bool IsUnlocked(const IConditionData* condition, const IEntry& entry) const;
    std::unique_ptr<ICondition> GetCondition(const IConditionData* condition, const IEntry& entry) const;
    std::string GetLockedConditionDescription(const IConditionData* condition, const IEntry& entry) const;
    /// What is still missing, a line each.
    std::string GetLockedConditionsDescription(const ConditionList& conditions, const IEntry& entry) const;

private:
    IConditionFactory& _factory;
};
