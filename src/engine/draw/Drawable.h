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
    /// Half the width of a square around the owner that holds all it draws, in world units: what lies outside the
    /// camera's view is skipped. 0 is never skipped.
    virtual float Reach() const { return 0; }
};
