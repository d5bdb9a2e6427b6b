#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/scene/Object.h"

struct PlayCurrencyFXEvent {
    ::CurrencyType CurrencyType;
};
struct PlayResourceFXEvent {
    std::string ResourceType;
    double Amount = 0;
    std::vector<Vec2> From;  // a piece from each of these places on the screen; none: several from where he tapped
    std::string To;          // the id of another target than its counter
};

/// How long a piece is on its way, in seconds.
inline constexpr double FlightOfGains = 1.07;

/// Whoever grants something asks here for its way to the counter; screens show it.
class VisualEffectsEvents {
public:
    Subject<PlayCurrencyFXEvent> OnPlayCurrencyFXEvent;
    Subject<PlayResourceFXEvent> OnPlayResourceFXEvent;
};

/// On a counter: what is collected of this flies here.
class FlyTarget : public Component {
public:
    std::string id;
    FIELDS(id)
};
