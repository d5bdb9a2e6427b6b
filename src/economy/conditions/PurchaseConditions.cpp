#include "economy/conditions/ConditionReads.h"
#include "economy/conditions/Conditions.h"
#include "engine/core/Container.h"

namespace {
/// A product by its id.
struct IapPurchased : IConditionData {
    std::string IapId;
    FIELDS(IapId)
    bool Holds(const IEntry&, Container& services) const override {
        const auto* store = services.TryGet<IIapRepository>();
        return store && store->IsIapBought(IapId);
    }
};
/// Also bought in the present event of its kind.
template <class Offers>
struct IapPurchasedInEvent : IapPurchased {
    bool Holds(const IEntry& entry, Container& services) const override {
        const auto* offers = services.TryGet<Offers>();
        if (!offers || !IapPurchased::Holds(entry, services)) return false;
        const auto bought = offers->GetOffersBoughtForCurrentEvent();
        return std::find(bought.begin(), bought.end(), IapId) != bought.end();
    }
};
struct GrowthFundPurchased : IConditionData {
    NO_FIELDS
    bool Holds(const IEntry&, Container& services) const override {
        const auto* funds = services.TryGet<IGrowthFunds>();
        return funds && funds->IsAllBought("GemsFund", 0) && funds->IsAllBought("ShipCardsFund", 0) &&
               funds->IsAllBought("BlueprintsFund", 0);
    }
};

struct BattlePassUnlocked : IConditionData {
    NO_FIELDS
    bool Holds(const IEntry&, Container& services) const override {
        const auto* pass = services.TryGet<IBattlePassQuery>();
        return pass && pass->IsFeatureUnlocked() && pass->IsBattlePassActive();
    }
};
struct BattlePassPurchased : IConditionData {
    bool Premium = false, PremiumPlus = false;
    FIELDS(Premium, PremiumPlus)
    bool Holds(const IEntry&, Container& services) const override {
        const auto* pass = services.TryGet<IBattlePassQuery>();
        return (!Premium || (pass && pass->IsPremium())) && (!PremiumPlus || (pass && pass->IsPremiumPlus()));
    }
};

struct FreeChestClaimedCount : IConditionData {
    int FreeChestClaimedCount = 0;
    FIELDS(FreeChestClaimedCount)
    bool Holds(const IEntry&, Container& services) const override {
        const auto* shop = services.TryGet<IFreeChests>();
        return (shop ? shop->GetFreeChestClaimed() : 0) >= FreeChestClaimedCount;
    }
};
struct DailyRewardClaimable : IConditionData {
    NO_FIELDS
    bool Holds(const IEntry&, Container& services) const override {
        const auto* daily = services.TryGet<IDailyRewardQuery>();
        return daily && daily->CanClaimAnyReward();
    }
};
template <bool IsHard>
struct AdCollected : IConditionData {
    int PlanetId = 0;
    FIELDS(PlanetId)
    bool Holds(const IEntry&, Container& services) const override {
        const auto* ads = services.TryGet<IPlanetAds>();
        return ads && ads->IsPlanetAdWatched(PlanetId, IsHard);
    }
};
}  // namespace

void RegisterPurchaseConditions() {
    RegisterKind<IConditionData, BattlePassPurchased>("BattlePassPurchased");
    RegisterKind<IConditionData, BattlePassUnlocked>("BattlePassUnlocked");
    RegisterKind<IConditionData, DailyRewardClaimable>("DailyRewardClaimable");
    RegisterKind<IConditionData, FreeChestClaimedCount>("FreeChestClaimedCount");
    RegisterKind<IConditionData, GrowthFundPurchased>("GrowthFundPurchased");
    RegisterKind<IConditionData, AdCollected<true>>("HardPlanetOfferAdCollected");
    RegisterKind<IConditionData, IapPurchased>("IapPurchased");
    RegisterKind<IConditionData, IapPurchased>("IapStringPurchased");
    RegisterKind<IConditionData, AdCollected<false>>("PlanetOfferAdCollected");
    RegisterKind<IConditionData, IapPurchasedInEvent<ISurvivalOffers>>("SurvivalIapPurchased");
    RegisterKind<IConditionData, IapPurchasedInEvent<IVoidBreakerOffers>>("VoidBreakerIapPurchased");
}
