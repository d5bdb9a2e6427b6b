#pragma once
#include "engine/scene/Object.h"

class Clock;
class Random;
class Painter;

/// Looks at its object's place. Up on the screen is `rotation` degrees turned from up in the world.
class Camera : public Component {
public:
    float unitsHigh = 30;  // world units from the top to the bottom of the screen
    FIELDS(unitsHigh)
    NEEDS(_clock, _random)

    /// From the world to device pixels.
    Transform ToScreen() const;
    Vec2 ToScreen(Vec2 world) const { return ToScreen() * world; }
    Vec2 ToWorld(Vec2 screen) const { return ToScreen().Inverse() * screen; }
    /// A rectangle of the world that holds all that can be seen.
    Rect View() const;
    void SetScreen(Vec2 size) { _screen = size; }
    Vec2 ScreenSize() const { return _screen; }

    /// Strength in units, swings a second; grows for `attack` and dies away for `release` seconds.
    void Shake(float strength, float frequency, float attack, float release);
    void OnUpdate() override;

    /// The active one that was made last, or null.
    static Camera* Current();
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Swing {
        float strength, frequency, attack, release, time, seed;
    };
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    Vec2 _screen{1080, 1920}, _shake;
    float _roll = 0;
    std::vector<Swing> _swings;
};

/// Draws all active Drawables, by order, then by their place in the tree. What the camera cannot see is skipped.
void DrawWorldThrough(Camera& camera, Object& root, Painter& painter);
