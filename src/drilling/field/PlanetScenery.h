#pragma once
#include "engine/draw/Drawable.h"

class CameraService;
class Clock;

/// The copy of this place that is nearest to the middle, when the world repeats itself each `side`.
Vec2 Wrapped(Vec2 place, Vec2 middle, float side);

/// The sky behind a planet: two colours, far light, and stars that hardly move. It always fills the screen.
class BackgroundSpaceView : public Drawable {
public:
    std::string star = "star_far", cloud = "glow_soft", moon = "planet_rust";
    int stars = 150;
    float drift = 0.05f;  // share of the camera's way that the far things make
    FIELDS(star, cloud, moon, stars, drift, order)
    /// The far clouds take the colour of the planet's kind.
    void SetSky(const std::vector<Colour>& topToBottom, Colour clouds);
    void Draw(Painter& painter) override;

private:
    std::vector<Colour> _sky;
    Colour _clouds;
};

/// The dark ground between the stones, soft at its rim.
class PlanetGround : public Drawable {
public:
    Colour colour = Colour::Hex(0x180810, 0.55f);
    float rim = 1.6f;
    FIELDS(colour, rim, order)
    NEEDS(_clock)
    void SetRadius(float radius) { _radius = radius; }
    /// Gone within a moment.
    void Fade();
    void Draw(Painter& painter) override;
    float Reach() const override { return _radius + rim; }

private:
    Clock* _clock = nullptr;
    float _radius = 0;
    double _fadeAt = -1;
};

/// The core is the lamp of its planet: this is what it sheds over the stones. It breathes, grows hotter as the core
/// weakens, and floods everything when it breaks.
class CoreLight : public Drawable {
public:
    std::string picture = "glow_soft";
    float near = 19, far = 32;
    float nearStrength = 0.6f, farStrength = 0.42f;
    FIELDS(picture, near, far, nearStrength, farStrength, order)
    NEEDS(_clock)
    void SetColour(Colour colour) { _colour = colour; }
    void SetHeat(float heat) { _heat = heat; }
    void Burst();
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
    Colour _colour;
    float _heat = 0;
    double _burstAt = -1;
};
void RegisterScenery();
