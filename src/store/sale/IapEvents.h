#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"
#include "engine/services/Store.h"

/// A purchase that was paid, noted and, if it can be, given.
struct IapProcessSuccessEvent {
    std::string ProductId, Currency;
    double Price = 0;
    bool IsSubscription = false;
};
struct IapProcessFailEvent {
    std::string ProductId;
    StoreFailure Reason = StoreFailure::Unknown;
};
/// What the store says, in the whole program.
struct IapEvents {
    ReplaySubject<bool> OnIapInitializeSuccess, OnIapInitializeFailed;
    Subject<IapProcessSuccessEvent> OnIapProcessSuccessValid;
    Subject<IapProcessFailEvent> OnIapProcessFail;
    /// Paid; the store hands it over later.
    Subject<std::string> OnIapDelayed;
    /// Where the player has just tapped a price: what he gets flies out of there.
    std::optional<Vec2> Bought;
};
