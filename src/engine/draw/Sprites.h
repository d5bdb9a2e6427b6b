#pragma once
#include "engine/draw/Drawable.h"

class Clock;

/// A picture in the world, in units. Height 0 keeps the picture's shape.
class Sprite : public Drawable {
public:
    std::string picture;
    Vec2 size{1, 0}, offset;
    Colour tint;
    bool light = false, flipX = false, flipY = false;
    float turn = 0;  // degrees a second, of the picture alone
    float angle = 0;
    FIELDS(picture, size, offset, tint, light, flipX, flipY, turn, angle, order)
    NEEDS(_clock)

    void SetPicture(std::string_view name);
    /// Adds itself once more in this colour, for as long: a hit.
    void Flash(float seconds = 0.08f, Colour colour = {});
    void Draw(Painter& painter) override;
    float Reach() const override;

private:
    Vec2 Shape() const;
    Clock* _clock = nullptr;
    std::string _found;
    Picture _picture;
    double _flashUntil = 0;
    Colour _flash;
};

/// A band through points of the world: a laser, lightning, a rope. Give it points to show it.
class Beam : public Drawable {
public:
    std::string picture = "beam";
    float width = 0.3f, widthEnd = -1;  // below 0: as at the start
    Colour tint, tintEnd{0, 0, 0, -1};  // alpha below 0: the same
    bool light = true;
    FIELDS(picture, width, widthEnd, tint, tintEnd, light, order)
    std::vector<Vec2> points;
    void Draw(Painter& painter) override;
};

/// The way that its object has come.
class Streak : public Drawable {
public:
    std::string picture = "beam";
    float width = 0.3f, length = 0.4f;  // seconds of the way
    Colour tint;
    bool light = true;
    FIELDS(picture, width, length, tint, light, order)
    NEEDS(_clock)
    /// It has jumped.
    void Clear() { _points.clear(); }
    void OnEnabled() override { Clear(); }
    void OnLateUpdate() override;
    void Draw(Painter& painter) override;

private:
    struct Point {
        Vec2 place;
        double time;
    };
    Clock* _clock = nullptr;
    std::vector<Point> _points;
};

/// Makes what is drawn in the world usable in templates.
void RegisterDrawing();
