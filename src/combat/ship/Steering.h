#pragma once
#include "engine/draw/Painter.h"
#include "engine/ui/Element.h"

/// From whoever steers to the ship.
class InputEvents {
public:
    /// Each axis from −1 to 1; up is away from the planet.
    Subject<Vec2> OnJoystickInputSource;
};

/// The stick of all fights. It waits at its place, comes to wherever the thumb lands on its area, and goes back when
/// the thumb leaves.
class FixedFloatingJoystick : public Element {
public:
    Vec2 defaultPositionRatio{0.5f, 0.3f};  // from the lower left corner
    float radius = 150;                     // of the knob's way
    FIELDS_WITH(Element, defaultPositionRatio, radius)
    NEEDS(_clock)
    /// Length 0 to 1, up is up.
    Vec2 Direction() const { return _direction; }
    void SetVisible(bool isVisible) { _isVisible = isVisible; }

    void Draw(Painter& painter) override;
    bool TakesTouch() const override { return true; }
    /// A thumb that stays down from one level to the next steers on.
    bool TakesHeldTouch() const override { return true; }
    void OnPress(Vec2 point) override;
    void OnRelease(Vec2, bool) override { LetGo(); }
    void OnCancel() override { LetGo(); }
    bool WantsDrag(Vec2) const override { return true; }
    void OnDrag(Vec2 point) override;
    void OnDragEnd(Vec2) override { LetGo(); }
    void OnDisabled() override;

private:
    void LetGo();
    Vec2 DefaultPosition() const;
    Clock* _clock = nullptr;
    Picture _base, _knob;
    Vec2 _middle, _direction;
    float _strength = 0.5f;
    bool _isHeld = false, _isVisible = true;
};
