#pragma once
#include "engine/core/Container.h"
#include "engine/services/Store.h"
#include "store/sale/IapEvents.h"

class AnalyticsEventsSender;
class IapRepository;
class ILoadingBlocker;
class ITimeProvider;

struct IapProductConfig {
    std::string Id, AndroidStoreId, IosStoreId;
    StoreProductType Type = StoreProductType::Consumable;
    std::string Title, Description;  // text keys
    double Price = 0;
    FIELDS(Id, AndroidStoreId, IosStoreId, Type, Title, Description, Price)
};
struct IapCatalogConfig {
    std::vector<IapProductConfig> Products;
    FIELDS(Products)
    const IapProductConfig* GetProduct(std::string_view id) const;
};

/// All that the game sells for real money, and the way to buy it. What comes of it is told by IapEvents.
class StoreIapService {
public:
    StoreIapService(IStoreClient& client, IapEvents& events, IapRepository& repository, ILoadingBlocker& blocker,
                    AnalyticsEventsSender& analytics, ITimeProvider& time);
    void Initialize();
    /// Nothing can be touched until the store's dialog is gone.
    void RequestPurchase(const std::string& productId);
    /// Null for what the store does not sell, or not yet.
    const StoreProduct* Find(const std::string& productId) const { return _client.Find(productId); }
    /// "4.99 USD", or that it is loading.
    std::string GetPrice(const std::string& productId) const;
    bool IsIapBought(const std::string& productId) const;
    /// Bought, and of the kind that is sold once.
    bool IsOwned(const std::string& productId) const;
    /// Paid, but not handed over yet. After some days without a word it can be bought again.
    bool IsOnItsWay(const std::string& productId) const;

private:
    Task<> Start();
    Task<> Purchase(std::string productId);
    void Fail(const std::string& productId, StoreFailure reason, std::string_view message);
    IStoreClient& _client;
    IapEvents& _events;
    IapRepository& _repository;
    ILoadingBlocker& _blocker;
    AnalyticsEventsSender& _analytics;
    ITimeProvider& _time;
    IapCatalogConfig _catalog;
    bool _isAnswered = false;
    Subscriptions _subscriptions;
    Task<> _purchase;
    Tasks _tasks;
};
