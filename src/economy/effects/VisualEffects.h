#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Stream.h"

struct PlayCurrencyFXEvent {
    ::CurrencyType CurrencyType;
};
struct PlayResourceFXEvent {
    std::string ResourceType;
    double Amount = 0;
};
/// Whoever grants something asks here for its way to the counter; screens show it.
class IVisualEffectsEvents {
public:
    Subject<PlayCurrencyFXEvent> OnPlayCurrencyFXEvent;
    Subject<PlayResourceFXEvent> OnPlayResourceFXEvent;
};
using VisualEffectsEvents = IVisualEffectsEvents;
