#pragma once
#include "engine/draw/Drawable.h"

class Clock;
class Enemy;
class GravityService;

/// An insect. It scuttles and circles around its place, so that several in one spot are still seen as several. It
/// flashes when it is hit, and light gathers in it before it does something that a player should know of.
class EnemyLook : public Drawable {
public:
    std::string picture;
    float size = 2;
    float pace = 3, sway = 0.04f;  // swings a second, and how far they go in parts of the size
    float drift = 0.3f;            // how far it circles, in parts of the size
    Vec2 mouth{0.42f, 0};          // where light gathers, in parts of the size
    bool aims = false;             // shows the line of its shot
    FIELDS(picture, size, pace, sway, drift, mouth, aims, order)
    NEEDS(_clock)

    /// Where it is seen, from its object and turned with it.
    Vec2 Drift() const { return _drift; }
    void Flash();
    /// From 0 to 1, when it strikes. The target is a place in the world.
    void ShowCharge(float charge, Vec2 target = {});
    void OnEnabled() override;
    void OnUpdate() override;
    void Draw(Painter& painter) override;
    float Reach() const override;

private:
    void DrawCharge(Painter& painter, const Transform& here) const;
    Clock* _clock = nullptr;
    Picture _picture;
    float _phase = 0, _charge = 0;
    Vec2 _target, _drift;  // from here, turned with it
    class Sprite* _halo = nullptr;
    double _hitAt = -1, _bornAt = 0;
};

/// Hangs over an enemy once it is hurt; "over" is away from whatever pulls. What was just lost stays bright for a
/// moment.
class EnemyHealthBar : public Drawable {
public:
    float width = 1.2f, height = 0.2f, above = 1.2f;
    FIELDS(width, height, above, order)
    NEEDS(_clock)
    void Initialize(::Enemy& enemy, GravityService& gravity, const EnemyLook* look);
    void OnUpdate() override;
    void Draw(Painter& painter) override;
    float Reach() const override { return above + width; }

private:
    void Turn();
    Clock* _clock = nullptr;
    GravityService* _gravity = nullptr;
    ::Enemy* _enemy = nullptr;
    const EnemyLook* _look = nullptr;
    float _share = 1, _before = 1;
    double _nextLook = 0, _lostAt = 0;
};

/// Something comes out here: grows until it does.
class WarningMark : public Drawable {
public:
    std::string picture = "telegraph";
    float size = 2.2f, duration = 3;
    Colour tint = Colour::Hex(0xFF4D4D);
    FIELDS(picture, size, duration, tint, order)
    NEEDS(_clock)
    void OnEnabled() override;
    void Draw(Painter& painter) override;
    float Reach() const override { return size; }

private:
    Clock* _clock = nullptr;
    double _since = 0;
};

void RegisterEnemyLooks();
