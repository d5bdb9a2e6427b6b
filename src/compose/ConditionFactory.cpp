/*
 * Turns condition data into live objects that answer whether something is unlocked yet. Create
 * matches the exact type of the data and returns either a small closure over game services or a
 * stateful condition, and it calls itself for the children of or, and and not. Most conditions
 * query services afresh on each check. The death count and timer conditions also store a starting
 * point through ConditionRepository, under the entry's id, so their progress outlasts the object.
 * RegisterConditions ties kind names to data types, and InstallConditions binds the repository and
 * factory that this relies on.
 */
#include "economy/conditions/ConditionFactory.h"

#include "app/shell/Platform.h"
#include "backend/identity/Authentication.h"
#include "backend/time/Timers.h"
#include "economy/conditions/ConditionReads.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/unlocks/Tutorials.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"
#include "planets/data/PlanetServices.h"
#include "prompts/notices/Notifications.h"
#include "prompts/RateUs.h"
#include "ui/settings/GameSettings.h"
#include "ui/texts/Localization.h"

int ConditionRepository::LoadCountOfDeaths(const std::string& id) const {
    // The -1 default means no baseline is stored yet, which keeps that case apart from a genuine
    // baseline of 0 deaths.
    return _save.Get<ConditionSave>().CountOfDeaths.GetValueOrDefault(id, -1);
}
void ConditionRepository::SaveCountOfDeaths(const std::string& id, int deaths) {
    _save.Change<ConditionSave>([&](auto& save) { save.CountOfDeaths[id] = deaths; });
}
int64_t ConditionRepository::LoadConditionAfterTime(const std::string& id) const {
    // An id with no entry gives the default value, and ConditionAfterTime reads 0 as "not
    // started".
    return _save.Get<ConditionSave>().AfterTime.GetValueOrDefault(id);
}
void ConditionRepository::SaveConditionAfterTime(const std::string& id, int64_t started) {
    _save.Change<ConditionSave>([&](auto& save) { save.AfterTime[id] = started; });
}

namespace {
/// A plain question.
class Test : public ICondition {
public:
    explicit Test(std::function<bool()> holds, std::function<std::string()> text = {})
        : _holds(std::move(holds)), _text(std::move(text)) {}
    bool ConditionResolved() override { return _holds(); }
    // The text is optional, and the test is needed because calling an empty std::function throws.
    std::string GetUnresolvedDescription() const override { return _text ? _text() : ""; }

private:
    std::function<bool()> _holds;
    std::function<std::string()> _text;
};

// Holds once a number of further deaths has happened since the first check, not since the start of
// the game. The baseline is keyed by entry id alone, so two of these under one entry share it.
class CountOfDeaths : public ICondition {
public:
    CountOfDeaths(std::string id, int count, Container& services)
        : _id(std::move(id)), _count(count), _services(services) {}
    bool ConditionResolved() override {
        auto* ships = _services.TryGet<IShipDeaths>();
        const int deaths = ships ? ships->GetDeathCount() : 0;
        auto& memory = _services.Get<IConditionRepository>();
        int from = memory.LoadCountOfDeaths(_id);
        // The first check records the current count as the baseline and uses it at once. With
        // _count 5 and 12 deaths so far, 12 is saved and the condition holds from 17 deaths on;
        // later checks find 12 stored and leave it alone.
        if (from < 0) memory.SaveCountOfDeaths(_id, from = deaths);
        return deaths >= from + _count;
    }
    std::string GetUnresolvedDescription() const override {
        // Shows the full number of deaths asked for, not how many remain.
        return Format(VendrelLocalization::Get("CONDITIONS_DEATHS_COUNT"), {_count});
    }

private:
    std::string _id;
    int _count;
    Container& _services;
};

// A countdown that starts the first time it is queried, not when it is built. It also exposes the
// time left through the accessor interface, so a caller can display it.
class ConditionAfterTime : public ICondition, public IConditionAfterTimeAccessor {
public:
    ConditionAfterTime(std::string id, int seconds, Container& services)
        : _id(std::move(id)), _seconds(seconds), _services(services) {}
    int64_t GetTimeLeft() override {
        const int64_t now = _services.Get<ITimeProvider>().CurrentTimeSeconds();
        // Zero means the start is not known in this object. The saved start is tried first so that
        // a rebuilt condition continues the old countdown; only if that is zero too does the wait
        // begin now and get saved. After that the member serves as a cache.
        if (_started == 0) {
            auto& memory = _services.Get<IConditionRepository>();
            _started = memory.LoadConditionAfterTime(_id);
            if (_started == 0) memory.SaveConditionAfterTime(_id, _started = now);
        }
        // Goes negative once the wait is over. With a start of 1000 and 60 seconds, 1 is left at
        // 1059 and 0 at 1060, which is when the condition resolves.
        return _started + _seconds - now;
    }
    bool ConditionResolved() override { return GetTimeLeft() < 1; }

private:
    std::string _id;
    int64_t _seconds, _started = 0;
    Container& _services;
};

// Serves as both "or" (_any true) and "and" (_any false) over the children it owns.
class Several : public ICondition {
public:
    Several(bool any, std::vector<std::unique_ptr<ICondition>> children) : _any(any), _children(std::move(children)) {}
    bool ConditionResolved() override {
        // The first child whose answer equals _any settles the result: a true one for "or", a
        // false one for "and". Later children are then not checked, so a timer or death count
        // among them does not start on that pass. An empty list gives false for "or" and true for
        // "and".
        for (auto& child : _children)
            if (child->ConditionResolved() == _any) return _any;
        return !_any;
    }
    std::string GetUnresolvedDescription() const override {
        std::string text;
        // Joins the texts of all children, resolved or not, one per line. Empty ones are skipped
        // so that they leave no blank lines.
        for (const auto& child : _children) {
            const std::string part = child->GetUnresolvedDescription();
            if (!part.empty()) text += (text.empty() ? "" : "\n") + part;
        }
        return text;
    }

private:
    bool _any;
    std::vector<std::unique_ptr<ICondition>> _children;
};

// True if the id is among the offers bought in the current event; a missing offers service counts
// as nothing bought.
bool Has(const IEventOffersBought* offers, const std::string& id) {
    if (!offers) return false;
    const auto bought = offers->GetOffersBoughtForCurrentEvent();
    return std::find(bought.begin(), bought.end(), id) != bought.end();
}
}  // namespace

std::unique_ptr<ICondition> ConditionFactory::Create(const IEntry& entry, const IConditionData* data,
                                                     ConditionProviders* providers) {
    // The closures below keep a reference to this container and look services up when checked, so
    // it must outlive the conditions.
    Container& s = _services;
    const auto test = [](auto holds, std::function<std::string()> text = {}) -> std::unique_ptr<ICondition> {
        return std::make_unique<Test>(std::move(holds), std::move(text));
    };
    const auto several = [&](bool any, const ConditionList& list) -> std::unique_ptr<ICondition> {
        std::vector<std::unique_ptr<ICondition>> children;
        for (const auto& child : list) children.push_back(Create(entry, child.get(), providers));
        return std::make_unique<Several>(any, std::move(children));
    };
    // No data means no restriction. This must come before typeid, which cannot inspect a null
    // pointer.
    if (!data) return test([] { return true; });
    const std::type_info& kind = typeid(*data);
    // Compares exact types, so data derived from a listed kind does not match it. The pointer
    // argument only carries T for deduction and is never read.
    const auto is = [&]<class T>(T*) -> const T* { return kind == typeid(T) ? static_cast<const T*>(data) : nullptr; };
// Declares d inside the if condition, so each branch sees the data already cast to its own type.
#define KIND(T) [[maybe_unused]] const auto* d = is(static_cast<T*>(nullptr))

    if (KIND(CountOfDeathsData)) return std::make_unique<CountOfDeaths>(entry.GetId(), d->DeathCount, s);
    if (KIND(GameplayUnlockData))
        return test(
            [&s, p = d->PlanetId, level = d->Level, layer = d->Layer] {
                auto& planets = s.Get<PlanetNormalService>();
                if (!planets.HasUnlockedPlanet(p)) return false;
                const int reached = planets.GetPlanetMaxLevelReached(p);
                // Progress is compared by level first, then layer. For level 5, layer 2, reaching
                // level 6 passes on any layer, while level 5 itself needs layer 2 or more.
                return reached > level || (reached == level && planets.GetMaxLayerReached(p) >= layer);
            },
            [&s, p = d->PlanetId, level = d->Level] {
                return Format(
                    VendrelLocalization::Get("PLANET_HOW_TO_UNLOCK"),
                    {s.Get<PlanetNormalService>().GetPlanetViewConfig().GetPlanetData(p).GetPlanetName(), level});
            });
    if (KIND(UniqueCoresDestroyedData))
        return test(
            [&s, n = d->UniqueCoresCount] { return s.Get<PlanetRepository>().GetTotalUniqueCoresDestroyed() >= n; },
            [n = d->UniqueCoresCount] {
                return Format(VendrelLocalization::Get(n < 2 ? "CONDITIONS_UNIQUE_CORES_DESTROYED_SN"
                                                             : "CONDITIONS_UNIQUE_CORES_DESTROYED_PL"),
                              {n});
            });
    if (KIND(FreeChestClaimedCountData))
        return test([&s, n = d->FreeChestClaimedCount] {
            auto* shop = s.TryGet<IFreeChests>();
            return (shop ? shop->GetFreeChestClaimed() : 0) >= n;
        });
    if (KIND(TutorialCompleteData))
        return test([&s, type = Parse<TutorialType>(d->TutorialType).value()] {
            return s.Get<ITutorialRepository>().GetTutorialComplete(type);
        });
    if (KIND(TutorialStepCompleteData))
        return test([&s, type = Parse<TutorialType>(d->TutorialType).value(), step = d->TutorialStep] {
            return s.Get<ITutorialRepository>().GetTutorialStepComplete(type) >= step;
        });
    if (KIND(ConditionAfterTimeData)) {
        auto wait = std::make_unique<ConditionAfterTime>(entry.GetId(), d->TimeInSeconds, s);
        // Hands out a non-owning pointer that is valid only while the returned condition lives.
        // Nested calls pass providers along, so a timer inside a group is reported too, and the
        // last one created wins.
        if (providers) providers->afterTime = wait.get();
        return wait;
    }
    if (KIND(ConditionOrData)) return several(true, d->Conditions);
    if (KIND(ConditionAndData)) return several(false, d->Conditions);
    if (KIND(ConditionNotData))
        return test([child = std::shared_ptr<ICondition>(Create(entry, d->Condition.get(), providers))] {
            return !child->ConditionResolved();
        });
    // Captured by copy in the tests below, since this local is gone once Create returns.
    const auto bought = [&s](const std::string& id) {
        auto* store = s.TryGet<IIapRepository>();
        return store && store->IsIapBought(id);
    };
    if (KIND(IapPurchasedData)) return test([bought, id = d->IapId] { return bought(id); });
    if (KIND(IapStringPurchasedData)) return test([bought, id = d->IapId] { return bought(id); });
    if (KIND(VoidBreakerIapPurchasedData))
        return test([&s, bought, id = d->IapId] { return bought(id) && Has(s.TryGet<IVoidBreakerOffers>(), id); });
    if (KIND(SurvivalIapPurchasedData))
        return test([&s, bought, id = d->IapId] { return bought(id) && Has(s.TryGet<ISurvivalOffers>(), id); });
    if (KIND(ConditionOnDisplayCountData))
        return test([&entry, n = d->DisplayCount] { return entry.GetDisplayCount() >= n; });
    if (KIND(ConditionNeverData)) return test([] { return false; });
    if (KIND(RateUsRequestedData)) return test([&s] { return s.Get<IRateUsRepository>().IsRateDone(); });
    if (KIND(NotificationsAcceptedData))
        return test([&s] { return s.Get<ILocalNotificationsRepository>().IsLocalNotificationsAccepted(); });
    if (KIND(DailyRewardClaimableData))
        return test([&s] {
            auto* daily = s.TryGet<IDailyRewardQuery>();
            return daily && daily->CanClaimAnyReward();
        });
    if (KIND(ClickedSettingsButtonData))
        return test([&s, id = d->ButtonId] { return s.Get<IGameSettingsRepository>().GetButtonClicked(id); });
    if (KIND(BattlePassUnlockedData))
        return test([&s] {
            auto* pass = s.TryGet<IBattlePassQuery>();
            return pass && pass->IsFeatureUnlocked() && pass->IsBattlePassActive();
        });
    if (KIND(BattlePassPurchasedData))
        return test([&s, premium = d->Premium, plus = d->PremiumPlus] {
            auto* pass = s.TryGet<IBattlePassQuery>();
            // Each flag adds a requirement only when set. With neither set the condition holds
            // even without a battle pass service.
            return (!premium || (pass && pass->IsPremium())) && (!plus || (pass && pass->IsPremiumPlus()));
        });
    if (KIND(GrowthFundPurchasedData))
        return test([&s] {
            auto* funds = s.TryGet<IGrowthFunds>();
            return funds && funds->IsAllBought("GemsFund", 0) && funds->IsAllBought("ShipCardsFund", 0) &&
                   funds->IsAllBought("BlueprintsFund", 0);
        });
    const auto adWatched = [&s](int planet, bool isHard) {
        auto* ads = s.TryGet<IPlanetAds>();
        return ads && ads->IsPlanetAdWatched(planet, isHard);
    };
    if (KIND(PlanetOfferAdCollectedData)) return test([adWatched, p = d->PlanetId] { return adWatched(p, false); });
    if (KIND(HardPlanetOfferAdCollectedData)) return test([adWatched, p = d->PlanetId] { return adWatched(p, true); });
    if (KIND(CountOfDeathSinceCoreDestroyedData))
        return test([&s, cores = d->UniqueCoresCount, deaths = d->DeathCount] {
            auto& planets = s.Get<PlanetRepository>();
            const int total = planets.GetTotalUniqueCoresDestroyed();
            // With cores 3 and deaths 10, a total of 4 passes outright, 3 passes after 10 deaths
            // since the last unique core, and 2 fails whatever the deaths.
            return total > cores || (total == cores && planets.GetDeathCountSinceUniqueCoreDestroyed() >= deaths);
        });
    if (KIND(AuthenticationSignedInData))
        return test([&s] { return s.Get<IAuthenticationService>().HasLinkedProviders(); });
    if (KIND(TargetPlatformDeviceData))
        return test([&s, platform = d->TargetPlatform] {
            auto& environment = s.Get<IEnvironmentService>();
            return (platform == 11 && environment.IsAndroid()) || (platform == 8 && environment.IsIOS());
        });
#undef KIND
    // Reached by kinds with no branch above, such as AlwaysAvailable, which therefore always hold.
    return test([] { return true; });
}

void RegisterConditions() {
// Builds both the type and its key from one word: KIND(ConditionOr) registers ConditionOrData as
// "ConditionOr". A new kind needs an entry here as well as a branch in Create, or it will always
// hold.
#define KIND(T) RegisterKind<IConditionData, T##Data>(#T)
    KIND(CountOfDeaths), KIND(GameplayUnlock), KIND(UniqueCoresDestroyed), KIND(FreeChestClaimedCount);
    KIND(TutorialComplete), KIND(TutorialStepComplete), KIND(ConditionAfterTime), KIND(ConditionOr), KIND(ConditionAnd);
    KIND(ConditionNot), KIND(IapPurchased), KIND(IapStringPurchased), KIND(VoidBreakerIapPurchased);
    KIND(SurvivalIapPurchased), KIND(ConditionOnDisplayCount), KIND(ConditionNever), KIND(AlwaysAvailable);
    KIND(RateUsRequested), KIND(NotificationsAccepted), KIND(DailyRewardClaimable), KIND(ClickedSettingsButton);
    KIND(BattlePassUnlocked), KIND(BattlePassPurchased), KIND(GrowthFundPurchased), KIND(PlanetOfferAdCollected);
    KIND(HardPlanetOfferAdCollected), KIND(CountOfDeathSinceCoreDestroyed), KIND(AuthenticationSignedIn);
    KIND(TargetPlatformDevice);
#undef KIND
}

void InstallConditions(Container& container) {
    container.Bind<ConditionRepository>().As<IConditionRepository>();
    container.Bind<FeatureUnlockService>();
    container.BindFactory<ConditionFactory>([](Container& c) { return new ConditionFactory(c); })
        .As<IConditionFactory>();
}
