#pragma once
#include "engine/services/ServiceControl.h"

class SystemDialogs;

ENUM(StoreProductType, Consumable, NonConsumable, Subscription)
struct StoreProduct {
    std::string id, storeId;
    StoreProductType type = StoreProductType::Consumable;
    std::string title;
    double price = 0;  // as the store has it; 0: not known yet
    std::string currency;
};

/// A paid order. The store hands it over, at every start anew, until it is confirmed.
struct StoreOrder {
    std::string productId;
    std::string number;   // the same each time; never shown or logged
    std::string receipt;  // carries the number; never shown or logged
};
ENUM(StoreFailure, PurchasingUnavailable = 0, ExistingPurchasePending = 1, ProductUnavailable = 2, SignatureInvalid = 3,
     UserCancelled = 4, PaymentDeclined = 5, DuplicateTransaction = 6, Unknown = 7)

/// Sells for real money: an order is asked, paid, handed over, confirmed.
class IStoreClient {
public:
    virtual ~IStoreClient() = default;
    /// Answers whether there is a store, as soon as there is a network; orders that were never confirmed follow.
    virtual Task<bool> Start(std::vector<StoreProduct> products) = 0;
    /// Null before the start, and for what it does not sell.
    virtual const StoreProduct* Find(std::string_view productId) const = 0;
    /// Done when the store's dialog is gone: true if an order or a failure follows or has been told, false if nothing
    /// was started.
    virtual Task<bool> Buy(std::string productId) = 0;
    /// False if there was no answer: ask again, at the latest after the next start.
    virtual Task<bool> Confirm(std::string orderNumber) = 0;

    Subject<StoreOrder> handedOver;
    struct Failed {
        std::string productId;
        StoreFailure reason = StoreFailure::Unknown;
        std::string message;
    };
    Subject<Failed> failed;
};

/// A shop that takes no money. What is bought once can be had again for nothing. A playtest may say "service store next
/// late 30": it hands over after so many seconds; or next-start, cancel, fail PaymentDeclined; and no-start before the
/// game starts.
class LocalStore final : public IStoreClient {
public:
    LocalStore(ServiceControl& control, Random& random, SystemDialogs& dialogs);
    Task<bool> Start(std::vector<StoreProduct> products) override;
    const StoreProduct* Find(std::string_view productId) const override;
    Task<bool> Buy(std::string productId) override;
    Task<bool> Confirm(std::string orderNumber) override;

private:
    std::string Pay(const StoreProduct& product);
    std::string FindOwned(const StoreProduct& product) const;
    void HandOver(const std::string& productId, const std::string& number);
    Task<> HandOverLate(std::string productId, std::string number, double seconds);
    ServiceControl& _control;
    Random& _random;
    SystemDialogs& _dialogs;
    ServiceFile _orders;
    std::vector<StoreProduct> _products;
    Tasks _tasks;
};
