#pragma once
#include "engine/draw/Drawable.h"

class Clock;
class Random;

/// Numbers and words that rise and fade over the fight, upright on the screen whichever way the camera turns. All in
/// one list: they cost next to nothing.
class FloatingTexts : public Drawable {
public:
    float duration = 1, rise = 80;  // seconds; canvas units
    float size = 40, criticalSize = 64;
    FIELDS(duration, rise, size, criticalSize, order)
    NEEDS(_clock, _random)
    void Show(const std::string& text, Colour colour, Vec2 at, bool isCritical = false);
    void OnUpdate() override;
    void Draw(Painter& painter) override;

private:
    struct Text {
        std::shared_ptr<const TextLayout> layout;
        Vec2 place, beside;  // in the world; on the screen, in units of the usual camera
        double since;
        bool isCritical;
    };
    bool IsCovered(const Text& text) const;
    Vec2 PlaceOf(const Text& text, const Transform& world, float scale, double now) const;
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    std::vector<Text> _texts;
    uint32_t _shown = 0;
};
