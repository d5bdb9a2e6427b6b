#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/Rewards.h"

class AnalyticsEventsSender;
class IapPendingRewardService;
class ITimerService;
class PlayerWalletEvents;
class PlayerWalletService;
class UsageLimitService;

struct DigEventEnergyConfig {
    int StartEnergyAmount = 0;
    int EndEventEnergyReplacementRate = 0;  // points for each Pickaxe that is left at the end
    int PurchaseLimit = 0;                  // of those for gems, in one event
    double GemPricePerEnergy = 0;
    FIELDS(StartEnergyAmount, EndEventEnergyReplacementRate, PurchaseLimit, GemPricePerEnergy)
};

struct DigOfferData {
    std::string offer_id;  // the product; "EMPTY" for the one that takes a film
    std::vector<RewardData> rewards;
    int limit = 0;  // how often in one event
    FIELDS(offer_id, rewards, limit)
    bool IsAdOffer() const { return offer_id == "EMPTY"; }
};

/// More Pickaxes, while a vault is open: for money, for gems and for a film. What is paid after its end waits for the
/// next one.
class DigOffersService {
public:
    DigOffersService(ICommandApplier& save, ConfigReference<DigEventEnergyConfig>& config,
                     IapPendingRewardService& sale, UsageLimitService& limits, ITimerService& timers,
                     PlayerWalletService& wallet, RewardGiverService& rewards, AnalyticsEventsSender& analytics)
        : _save(save),
          _config(config),
          _sale(sale),
          _limits(limits),
          _timers(timers),
          _wallet(wallet),
          _rewards(rewards),
          _analytics(analytics) {}
    void Initialize();
    bool IsOpen() const;
    /// A vault has begun.
    void GiveWhatWaited();

    const std::vector<DigOfferData>& GetOffers() const { return _offers; }
    /// How often it can still be bought.
    int GetUses(const DigOfferData& offer) const;

    int GetFilms() const;
    int GetFilmsLeft() const;
    /// After a film. Empty if there was one too many.
    std::vector<RewardHandler> TakeAdOffer();

    /// How many can still be bought for gems.
    int GetEnergyLeft() const;
    double GetPrice(int energy) const { return energy * _config->GemPricePerEnergy; }
    /// As many as the player may buy, and can.
    int GetMostEnergy() const;
    /// The text key of what is missing; empty once they are his.
    std::string BuyEnergy(int energy);

private:
    ICommandApplier& _save;
    ConfigReference<DigEventEnergyConfig>& _config;
    IapPendingRewardService& _sale;
    UsageLimitService& _limits;
    ITimerService& _timers;
    PlayerWalletService& _wallet;
    RewardGiverService& _rewards;
    AnalyticsEventsSender& _analytics;
    std::vector<DigOfferData> _offers;
};
