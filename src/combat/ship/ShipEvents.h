#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Stream.h"

ENUM(ChangeType, Instant, Damage, Drain)
struct HealthChangedEvent {
    double Health = 0, MaxHealth = 0, Shield = 0, MaxShield = 0;
    ::ChangeType ChangeType = ::ChangeType::Instant;
};
struct ShipDiedEvent {
    bool ForceKill = false;  // the player left the run
};
/// What happens to the ship, in all modes and scenes.
class ShipGameEvents {
public:
    ReplaySubject<HealthChangedEvent> OnShipSpawned;
    Subject<HealthChangedEvent> OnShipHealthChanged;
    Subject<ShipDiedEvent> OnShipDied;
    Subject<> OnForceShipKill;
    /// True holds the ship still.
    ReplaySubject<bool> OnFreezeShip;
};
