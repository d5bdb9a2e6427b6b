#pragma once
#include "power/ships/ShipData.h"

/// A way to ships that money does not buy. Its feature binds it; until then these ships say that they come soon.
class IShipOrigin {
public:
    virtual ~IShipOrigin() = default;
    virtual ShipUnlockConditionType Way() const = 0;
    /// Opens where they are won, or tells why not.
    virtual void Go() = 0;
};
