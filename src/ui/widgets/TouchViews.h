#pragma once
#include "engine/ui/Element.h"

class Ui;

/// A ring and a few sparks where a finger has left the screen.
class ScreenClickFeedback : public Element {
public:
    Colour colour = Colour::Hex(0xFFB23D);
    double seconds = 0.35;
    FIELDS_WITH(Element, colour, seconds)
    NEEDS(_ui, _clock)
    void OnCreated() override;
    void OnUpdate() override;
    void Draw(Painter& painter) override;

private:
    struct Touch {
        Vec2 place;
        double age = 0;
    };
    Ui* _ui = nullptr;
    Clock* _clock = nullptr;
    std::vector<Touch> _touches;
    Subscription _lifted;
};

/// Drags something in the world, mostly the camera, up and down, between the heights of two others. It glides on when
/// the finger has left.
class VerticalScrollInput : public Element {
public:
    std::string scrollTarget, maxPositionReference, minPositionReference;  // names of objects in the world
    float speedDamp = 1, inertiaFactor = 1;
    FIELDS_WITH(Element, scrollTarget, maxPositionReference, minPositionReference, speedDamp, inertiaFactor)
    NEEDS(_clock)
    void OnStart() override;
    void OnUpdate() override;
    bool TakesTouch() const override { return true; }
    bool WantsDrag(Vec2 movement) const override { return std::abs(movement.y) > std::abs(movement.x); }
    void OnDragBegin(Vec2 point) override;
    void OnDrag(Vec2 point) override { _currentDrag = HeightOf(point); }
    void OnDragEnd(Vec2) override { _dragging = false; }
    void OnCancel() override { OnDragEnd({}); }

private:
    /// How far down the screen, in world units.
    float HeightOf(Vec2 point) const;
    Clock* _clock = nullptr;
    Ref<Object> _target, _highest, _lowest;
    float _currentSpeed = 0, _startDrag = 0, _currentDrag = 0, _targetStart = 0, _seen = 0;
    bool _dragging = false;
};
void RegisterTouchViews();
