#pragma once
#include "economy/conditions/ConditionReads.h"
#include "economy/rewards/Rewards.h"
#include "engine/core/Task.h"
#include "engine/services/Store.h"

class GameSceneHelper;
class ITimeProvider;
class QuestCountersEvents;
class PopupService;
struct IapEvents;

/// What was bought, and what of it could not be given yet.
class IapRepository : public IIapRepository {
public:
    explicit IapRepository(ICommandApplier& save) : _save(save) {}
    bool IsIapBought(const std::string& productId) const override;
    void SavePurchaseFailed(const std::string& productId, StoreFailure reason);
    /// Counts it and keeps its receipt, until it is given, and its number, until the store has taken that.
    void SavePurchase(const StoreOrder& order);
    int CountPending(const std::string& productId) const;
    void RemovePending(const std::string& productId);
    const std::vector<std::string>& UnconfirmedOrders() const;
    void RemoveUnconfirmed(const std::string& number);
    /// Paid at this moment; the store hands it over later.
    void SaveDelayed(const std::string& productId, int64_t unixSeconds);
    void RemoveDelayed(const std::string& productId);
    /// When that was, or null.
    const int64_t* FindDelayed(const std::string& productId) const;

private:
    ICommandApplier& _save;
};

/// What a product gives or opens.
struct ProductGoods {
    std::vector<RewardData> Rewards;
    /// Notes or opens what is no reward.
    std::function<void()> Open = {};
    /// It lasts: opened anew at each start.
    bool IsPermanent = false;
    /// For what helps only a running event: while it is false, a purchase waits.
    std::function<bool()> CanBeGiven = {};
    int Discount = 0;  // how much more it holds than it costs, in percent
    /// What comes with the rewards this time.
    std::function<std::vector<RewardData>()> More = {};
};

/// The one listener for everything that is paid. An order and what it brings reach the disk together, and only then is
/// it confirmed to the store; so it pays exactly once, whenever the program ends.
class IapPendingRewardService {
public:
    static constexpr int Order = 40;  // those who sell have said what
    IapPendingRewardService(IStoreClient& client, IapEvents& events, IapRepository& repository,
                            RewardGiverService& rewards, QuestCountersEvents& quests, PopupService& popups,
                            GameSceneHelper& scenes, ICommandApplier& save, ITimeProvider& time)
        : _client(client),
          _events(events),
          _repository(repository),
          _rewards(rewards),
          _quests(quests),
          _popups(popups),
          _scenes(scenes),
          _save(save),
          _time(time) {}
    void Initialize();
    /// An entry of the table. What was bought before and waited for it is given.
    void Sell(const std::string& productId, ProductGoods goods);
    /// What it gives; empty for what only opens something.
    std::vector<RewardData> GetRewards(const std::string& productId) const;
    int GetDiscount(const std::string& productId) const;
    /// Gives what waited, now that an event has begun.
    void GivePending(const std::string& productId);
    /// For limits: what is given now was paid before this moment (in Unix seconds), and counts for what was on offer then.
    bool WasPaidBefore(const std::string& productId, int64_t moment) const;

private:
    void OnHandedOver(const StoreOrder& order);
    Task<> Confirm(std::string number);
    void ShowGiven();
    IStoreClient& _client;
    IapEvents& _events;
    IapRepository& _repository;
    RewardGiverService& _rewards;
    QuestCountersEvents& _quests;
    PopupService& _popups;
    GameSceneHelper& _scenes;
    ICommandApplier& _save;
    ITimeProvider& _time;
    OrderedMap<std::string, ProductGoods> _goods;
    std::vector<RewardHandler> _given;  // not seen yet
    Subscriptions _subscriptions;
    Tasks _tasks;
};
