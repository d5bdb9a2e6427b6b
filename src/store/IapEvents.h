#pragma once
#include "engine/core/Stream.h"

/// A purchase that the store has confirmed.
struct IapProcessSuccessEvent {
    std::string ProductId, Currency;
    double Price = 0;
    bool IsSubscription = false;
};
class IapEvents {
public:
    Subject<IapProcessSuccessEvent> OnIapProcessSuccessValid;
};
