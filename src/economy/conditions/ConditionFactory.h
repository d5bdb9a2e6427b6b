#pragma once
#include "economy/conditions/Conditions.h"
#include "engine/core/Container.h"

class ICommandApplier;

/// When a wait of an entry began, and how many deaths the player had then.
class ConditionRepository {
public:
    explicit ConditionRepository(ICommandApplier& save) : _save(save) {}
    int LoadCountOfDeaths(const std::string& id) const;  // −1 if it is not counted yet
    void SaveCountOfDeaths(const std::string& id, int deaths);
    int64_t LoadConditionAfterTime(const std::string& id) const;  // 0 likewise
    void SaveConditionAfterTime(const std::string& id, int64_t started);

private:
    ICommandApplier& _save;
};

class ConditionFactory : public IConditionFactory {
public:
    explicit ConditionFactory(Container& services) : _services(services) {}
    std::unique_ptr<ICondition> Create(const IEntry& entry, const IConditionData* data,
                                       ConditionProviders* providers = nullptr) override;

private:
    Container& _services;
};
void InstallConditions(Container& container);
