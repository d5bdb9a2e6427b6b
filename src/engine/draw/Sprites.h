#pragma once
#include "engine/draw/Drawable.h"

class Clock;
class Random;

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
    void Inject(Clock& clock) { _clock = &clock; }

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

/// A straight beam, or the way that its object has come.
class Streak : public Drawable {
public:
    std::string picture = "beam";
    float width = 0.3f, length = 0.4f;  // seconds of the way
    Colour tint;
    bool light = true;
    FIELDS(picture, width, length, tint, light, order)
    void Inject(Clock& clock) { _clock = &clock; }
    void OnEnabled() override { _points.clear(); }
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

/// One kind of piece that flies apart. Speeds and sizes in units.
struct Burst {
    std::string picture;
    int pieces = 1;
    float speedFrom = 0, speedTo = 0, lifeFrom = 0.3f, lifeTo = 0.3f, sizeStart = 1, sizeEnd = 0;
    std::string tint;
    bool light = false;
};

/// All short-lived pieces of the world in one place: thousands cost little, and nothing is made or destroyed.
class Particles : public Drawable {
public:
    FIELDS(order)
    void Inject(Clock& clock, Random& random) { _clock = &clock, _random = &random; }
    /// A tint that is no colour ("stone") takes `colour`. `towards` narrows the spread to a cone around it.
    void Emit(const Burst& burst, Vec2 at, Colour colour, std::optional<float> towards = {}, float scale = 1);
    void OnUpdate() override;
    void Draw(Painter& painter) override;
    size_t Count() const { return _pieces.size(); }

private:
    struct Piece {
        Picture picture;
        Vec2 place, speed;
        float age, life, sizeStart, sizeEnd, angle, spin;
        Colour tint;
        bool light;
    };
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    std::vector<Piece> _pieces;
};

/// Makes what is drawn in the world usable in templates.
void RegisterDrawing();
