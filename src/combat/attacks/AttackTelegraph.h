#pragma once
#include "app/pools/Pools.h"
#include "engine/draw/Drawable.h"

class Clock;
class Physics;

/// A cone of radius 1 that opens counter-clockwise from its object's x axis.
class WarningCone : public Drawable {
public:
    Colour tint;
    FIELDS(tint, order)
    void SetAngle(float degrees);
    /// A share of the tint's own alpha.
    void SetAlpha(float share) { _alpha = share; }
    /// The tip, then the rim from edge to edge, a point for each degree begun.
    const std::vector<Vec2>& Points() const { return _points; }
    void Draw(Painter& painter) override;
    float Reach() const override { return 1; }

private:
    std::vector<Vec2> _points;
    float _alpha = 1;
};

/// Shows where an attack will strike: a cone that fades in, and is full when it strikes.
class AttackTelegraph : public PoolObject {
public:
    bool shouldStopOnResource = true;  // a stone on the middle line cuts it short
    WarningCone* area = nullptr;
    WarningCone* fill = nullptr;  // within the area
    FIELDS(shouldStopOnResource, area, fill)
    NEEDS(_clock, _physics)

    void SetRange(float range, float angle, float fadeoutDuration);
    /// Done when it is full.
    Task<> Play(float duration, float range, float angle, CancelToken token);
    /// Flashes, and fades out.
    void Stop();
    /// Along its first edge.
    Vec2 Forward() const { return Direction(area->Owner().WorldRotation()); }
    void Deactivate() override { _fade = {}; }

private:
    static constexpr float FadeIn = 0.5f, Flash = 2;
    void FindStone(float range, float angle);
    void SetAlpha(float share);
    Task<> Fade(float from, float to, float duration);
    Clock* _clock = nullptr;
    Physics* _physics = nullptr;
    float _fadeoutDuration = 0.5f;
    TaskHandle _fade;
};
