#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/rewards/Rewards.h"

class ITimeProvider;
struct AdsEvents;
class GameSceneHelper;
class IapPendingRewardService;
class ITimerService;
class PopupService;

/// A row of the merchant's table: goods for one place of one block. Costs money, or a film.
struct MerchantOffer {
    int type = 0, offer_slot = 0, variant_id = 0;
    std::string offer_id;
    std::vector<RewardData> rewards;
    int value_percent = 0;
    FIELDS(type, offer_slot, variant_id, offer_id, rewards, value_percent)
    bool IsFree() const { return offer_id == "EMPTY"; }
    /// Its product or the placement of its film. No other goods have the same.
    std::string IapAdId() const;
};
/// What lies on the stall.
struct MerchantGoods {
    const MerchantOffer* Offer = nullptr;
    bool IsClaimed = false;
};
/// When the merchant comes: assets/config/MerchantUnlockConfig.json.
struct MerchantUnlockConfig : BaseUnlockConfig {};

/// Three blocks of goods: new ones come after a day, a week and a month, however long the game was closed. What was paid
/// for is given, whatever lies there by then.
class MerchantOffersService {
public:
    static constexpr int Blocks = 3, OffersPerBlock = 6;
    MerchantOffersService(ICommandApplier& save, ITimerService& timers, IapPendingRewardService& sale, AdsEvents& films,
                          RewardGiverService& rewards, PopupService& popups, GameSceneHelper& scenes,
                          FeatureUnlockService& unlocks, ConfigReference<MerchantUnlockConfig>& gate, Random& random,
                          ITimeProvider& time);
    void Initialize();
    void Dispose() { _subscriptions.Clear(); }
    bool IsFeatureUnlocked() const;
    /// In the order of their places. Empty until the merchant has come.
    std::vector<MerchantGoods> GetGoods(int block) const;
    int64_t GetSecondsToNewGoods(int block) const;
    bool HasFreeOffer() const;
    /// Something was sold, or a block has new goods.
    Subject<> OnChanged;

private:
    void Open();
    void Restore(int block);
    void Draw(int block, int64_t lateByMs);
    const MerchantOffer& DrawOffer(int block, int place) const;
    void WaitForNewGoods(int block);
    const MerchantOffer* Find(int block, int place, int variant) const;
    bool IsOnStall(const MerchantOffer& offer) const;
    void Claim(const MerchantOffer& offer);
    void OnFilmWatched(std::string_view placement);
    ICommandApplier& _save;
    ITimerService& _timers;
    IapPendingRewardService& _sale;
    AdsEvents& _films;
    RewardGiverService& _rewards;
    PopupService& _popups;
    GameSceneHelper& _scenes;
    FeatureUnlockService& _unlocks;
    ConfigReference<MerchantUnlockConfig>& _gate;
    Random& _random;
    ITimeProvider& _time;
    std::vector<MerchantOffer> _offers;
    bool _isOpen = false;
    Subscriptions _subscriptions;
};
