#pragma once
#include "engine/core/Fields.h"

class Container;
struct ConditionAfterTime;

/// Whom a condition is asked for: its memory is kept under the id.
class IEntry {
public:
    virtual ~IEntry() = default;
    virtual std::string GetId() const = 0;
    virtual int GetDisplayCount() const = 0;
};
class AnonymousEntry : public IEntry {
public:
    explicit AnonymousEntry(std::string id) : _id(std::move(id)) {}
    std::string GetId() const override { return _id; }
    int GetDisplayCount() const override { return 0; }

private:
    std::string _id;
};

/// What must hold, as configuration writes it: {"Kind": "GameplayUnlock", "PlanetId": 1, "Level": 5}. Each kind answers
/// by itself, and the feature that it asks registers it:
///
///     RegisterKind<IConditionData, GameplayUnlock>("GameplayUnlock");
struct IConditionData {
    virtual ~IConditionData() = default;
    /// Some begin to count at the first question.
    virtual bool Holds(const IEntry& entry, Container& services) const = 0;
    /// For the player; mostly empty.
    virtual std::string WhatIsMissing(Container&) const { return {}; }
    /// The last wait in it, for a countdown.
    virtual const ConditionAfterTime* Wait() const { return nullptr; }
};
using ConditionList = std::vector<std::unique_ptr<IConditionData>>;

struct ConditionOnDisplayCount : IConditionData {
    int DisplayCount = 0;
    FIELDS(DisplayCount)
    bool Holds(const IEntry& entry, Container&) const override { return entry.GetDisplayCount() >= DisplayCount; }
};
struct ConditionNever : IConditionData {
    NO_FIELDS
    bool Holds(const IEntry&, Container&) const override { return false; }
};
/// Begins with the first question for its entry, and never anew.
struct ConditionAfterTime : IConditionData {
    int TimeInSeconds = 0;
    FIELDS(TimeInSeconds)
    int64_t TimeLeft(const IEntry& entry, Container& services) const;
    bool Holds(const IEntry& entry, Container& services) const override { return TimeLeft(entry, services) < 1; }
    const ConditionAfterTime* Wait() const override { return this; }
};

/// One record, asked for one entry.
class ICondition {
public:
    virtual ~ICondition() = default;
    virtual bool ConditionResolved() = 0;
    virtual std::string GetUnresolvedDescription() const = 0;
};
/// Tells how long a wait still takes.
class IConditionAfterTimeAccessor {
public:
    virtual ~IConditionAfterTimeAccessor() = default;
    virtual int64_t GetTimeLeft() = 0;
};
/// What conditions offer to their entry beyond the answer.
struct ConditionProviders {
    IConditionAfterTimeAccessor* afterTime = nullptr;
};

class IConditionFactory {
public:
    virtual ~IConditionFactory() = default;
    /// No data means that it always holds. The entry and the data must outlive the condition.
    virtual std::unique_ptr<ICondition> Create(const IEntry& entry, const IConditionData* data,
                                               ConditionProviders* providers = nullptr) = 0;
};
void RegisterConditions();
