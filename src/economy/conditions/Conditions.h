#pragma once
#include "engine/core/Fields.h"

/// What must hold, as configuration writes it: {"Kind": "GameplayUnlock", "PlanetId": 1, "Level": 5}.
struct IConditionData {
    virtual ~IConditionData() = default;
};
using ConditionList = std::vector<std::unique_ptr<IConditionData>>;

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

class ICondition {
public:
    virtual ~ICondition() = default;
    /// Some begin to count at the first question.
    virtual bool ConditionResolved() = 0;
    /// What is missing, for the player; mostly empty.
    virtual std::string GetUnresolvedDescription() const { return {}; }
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
    /// No data means that it always holds. The entry must outlive the condition.
    virtual std::unique_ptr<ICondition> Create(const IEntry& entry, const IConditionData* data,
                                               ConditionProviders* providers = nullptr) = 0;
};

// ---- kinds

struct CountOfDeathsData : IConditionData {
    int DeathCount = 0;
    FIELDS(DeathCount)
};
struct GameplayUnlockData : IConditionData {
    int PlanetId = 0, Level = 0, Layer = 0;
    FIELDS(PlanetId, Level, Layer)
};
struct UniqueCoresDestroyedData : IConditionData {
    int UniqueCoresCount = 0;
    FIELDS(UniqueCoresCount)
};
struct FreeChestClaimedCountData : IConditionData {
    int FreeChestClaimedCount = 0;
    FIELDS(FreeChestClaimedCount)
};
struct TutorialCompleteData : IConditionData {
    std::string TutorialType;
    FIELDS(TutorialType)
};
struct TutorialStepCompleteData : IConditionData {
    std::string TutorialType;
    int TutorialStep = 0;
    FIELDS(TutorialType, TutorialStep)
};
struct ConditionAfterTimeData : IConditionData {
    int TimeInSeconds = 0;
    FIELDS(TimeInSeconds)
};
struct ConditionOrData : IConditionData {
    ConditionList Conditions;
    FIELDS(Conditions)
};
struct ConditionAndData : IConditionData {
    ConditionList Conditions;
    FIELDS(Conditions)
};
struct ConditionNotData : IConditionData {
    std::unique_ptr<IConditionData> Condition;
    FIELDS(Condition)
};
/// A product by its id; in the two events also bought in the present one.
struct IapPurchasedData : IConditionData {
    std::string IapId;
    FIELDS(IapId)
};
struct IapStringPurchasedData : IapPurchasedData {};
struct VoidBreakerIapPurchasedData : IapPurchasedData {};
struct SurvivalIapPurchasedData : IapPurchasedData {};
struct ConditionOnDisplayCountData : IConditionData {
    int DisplayCount = 0;
    FIELDS(DisplayCount)
};
struct ConditionNeverData : IConditionData {
    NO_FIELDS
};
struct AlwaysAvailableData : IConditionData {
    NO_FIELDS
};
struct RateUsRequestedData : IConditionData {
    NO_FIELDS
};
struct NotificationsAcceptedData : IConditionData {
    NO_FIELDS
};
struct DailyRewardClaimableData : IConditionData {
    NO_FIELDS
};
struct ClickedSettingsButtonData : IConditionData {
    std::string ButtonId;
    FIELDS(ButtonId)
};
struct BattlePassUnlockedData : IConditionData {
    NO_FIELDS
};
struct BattlePassPurchasedData : IConditionData {
    bool Premium = false, PremiumPlus = false;
    FIELDS(Premium, PremiumPlus)
};
struct GrowthFundPurchasedData : IConditionData {
    NO_FIELDS
};
struct PlanetOfferAdCollectedData : IConditionData {
    int PlanetId = 0;
    FIELDS(PlanetId)
};
struct HardPlanetOfferAdCollectedData : PlanetOfferAdCollectedData {};
struct CountOfDeathSinceCoreDestroyedData : IConditionData {
    int UniqueCoresCount = 0, DeathCount = 0;
    FIELDS(UniqueCoresCount, DeathCount)
};
struct AuthenticationSignedInData : IConditionData {
    NO_FIELDS
};
struct TargetPlatformDeviceData : IConditionData {
    int TargetPlatform = 0;  // 11 Android, 8 iPhone
    FIELDS(TargetPlatform)
};
void RegisterConditions();
