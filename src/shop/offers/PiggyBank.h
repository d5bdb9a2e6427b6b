#pragma once
#include "events/live/LiveEvent.h"

class AnalyticsEventsSender;
class IapPendingRewardService;
class LiveOffers;
class PlanetEvents;
class Random;
class StoreIapService;
struct LiveOffer;
struct PiggyBankOfferSave;

/// The bank of one rotation.
struct PiggyBankRow {
    int rotation_id = 0;
    std::string offerid;
    double max_quantity = 0, reward_per_run_min = 0, reward_per_run_max = 0;  // gems
    int discount = 0;
    FIELDS(rotation_id, offerid, max_quantity, reward_per_run_min, reward_per_run_max, discount)
    double DrawIncome(Random& random) const;
};

/// For two weeks each run puts gems into a bank. Full, it can be bought. It lives with the game, since runs fill it.
class PiggyBankOfferService : public LiveEvent {
public:
    static constexpr int Order = 41;  // once the sale is open
    PiggyBankOfferService(LiveEventGround& ground, LiveOffers& offers, IapPendingRewardService& sale,
                          StoreIapService& store, PlanetEvents& planets, AnalyticsEventsSender& analytics,
                          Random& random);
    void Initialize();
    void Dispose();
    /// It can still be filled or bought.
    bool IsOfferAvailable() const { return GetCurrent() && !IsDone(); }
    bool IsPurchasable() const { return IsOfferAvailable() && GetProgress() >= _bank->max_quantity; }
    double GetProgress() const;
    double GetMax() const { return _bank ? _bank->max_quantity : 0; }
    /// What one run brings.
    void AddGems();

protected:
    bool HasRotation(int rotationId) const override { return Find(rotationId) != nullptr; }
    LiveEventRecord GetRecord() const override;
    void Begin(const ScheduleEventConfig& event) override;
    void GoOn(const ScheduleEventConfig& event) override;
    void Reset() override;
    bool IsDone() const override;
    bool HasPrompt() const override { return IsPurchasable(); }
    std::shared_ptr<PromptPopupParameters> GetPromptParameters() const override;

private:
    const PiggyBankOfferSave& Saved() const;
    const PiggyBankRow* Find(int rotationId) const;
    void NotePurchase(const PiggyBankRow& bank);
    void MakeOffer();
    void ReportFilling(double before) const;
    LiveOffers& _offers;
    IapPendingRewardService& _sale;
    StoreIapService& _store;
    PlanetEvents& _planets;
    AnalyticsEventsSender& _analytics;
    ICommandApplier& _save;
    Random& _random;
    std::vector<PiggyBankRow> _banks;
    const PiggyBankRow* _bank = nullptr;  // of the present event
    std::shared_ptr<LiveOffer> _offer;
    bool _isLocked = false;
    Subscription _coreBroken, _nextFrame;
};
