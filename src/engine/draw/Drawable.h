#pragma once
#include "engine/draw/Painter.h"
#include "engine/scene/Object.h"

/// A component that shows something in the world. Lower orders lie below; among equals the tree's order counts.
class Drawable : public Component {
public:
    static constexpr bool IsDrawable = true;
    float order = 0;
    /// The painter's transform is already that of the owner.
    virtual void Draw(Painter& painter) = 0;
    /// How far from its owner it draws, in the owner's own units: what the camera cannot see is skipped. 0 is never
    /// skipped.
    virtual float Reach() const { return 0; }
};
