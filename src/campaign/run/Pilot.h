#pragma once
#include "engine/core/Maths.h"

class Container;

/// Flies for tests and tools, as a plain player does: through the nearest gap in the stones, and then at the core.
class Pilot {
public:
    /// Points the stick; once in each step. Does nothing where there is no ship.
    void Steer(Container& services);
    /// Takes the first perk of an offer as soon as it can be tapped, and declines to be revived; once in each frame.
    static void Answer(Container& services);

private:
    float _way = 0;  // degrees off the straight way to the core
    int _steps = 0;
};
