#pragma once
#include "events/live/LiveEvent.h"

class AnalyticsEventsSender;
class PlayerWalletService;
class Random;

/// What luck takes.
struct LuckGround {
    ICommandApplier& save;
    PlayerWalletService& wallet;
    RewardGiverService& rewards;
    AnalyticsEventsSender& analytics;
    Random& random;
};

/// A live event where gems buy a stroke of luck. Price, prizes and what is noted of them reach the disk together, before
/// any show begins: nobody needs to see its end.
class LuckyEvent : public LiveEvent {
public:
    Subject<> OnChanged;  // after each stroke of luck, and whatever else is taken there

protected:
    LuckyEvent(const LiveEventKind& kind, LiveEventGround& ground, LuckGround& luck)
        : LiveEvent(kind, ground), _luck(luck) {}
    /// If it cannot be, the player learns why.
    bool Pay(double gems);
    LuckGround& _luck;
};
