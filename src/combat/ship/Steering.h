#pragma once
#include "engine/ui/Element.h"

/// From whoever steers to the ship.
class IInputEvents {
public:
    /// Each axis from −1 to 1; up is away from the planet.
    Subject<Vec2> OnJoystickInputSource;
};
using InputEvents = IInputEvents;
