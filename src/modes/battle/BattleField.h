#pragma once
#include "engine/draw/Drawable.h"

class Battle;
class Body;
class Clock;
class Fighter;
class Random;

/// Where battles are fought: walls on four sides, and the wandering place that draws all fighters together. Nothing
/// moves before the combat, nor after it.
class BattleField : public Component {
public:
    Vec2 size{40, 24}, wandering{12, 8};  // of the field, and of the part in which the place wanders
    float thrust = 50;                    // along each nose
    float gravityStrength = 9.8f, gravityBoundary = 8, boundaryPullForce = 4;
    float collisionGravityExponent = 3;  // of the seconds since the last crash, and one
    float rotationSpeed = 150;           // degrees a second
    float distanceChange = 4, changePause = 0.2f;
    float mostSpeed = 45;  // whatever throws or draws them
    FIELDS(size, wandering, thrust, gravityStrength, gravityBoundary, boundaryPullForce, collisionGravityExponent,
           rotationSpeed, distanceChange, changePause, mostSpeed)
    NEEDS(_random)
    void BeginCombat();
    /// Draws a fighter for one step.
    void Move(Fighter& fighter, float seconds) const;
    void Step(float seconds);
    /// The pull begins anew, and the place wanders on.
    void OnContact();
    Vec2 Half() const { return size / 2; }
    Vec2 Place() const { return _place; }

private:
    Random* _random = nullptr;
    Vec2 _place;
    float _sinceContact = 0, _sinceChange = 0;
};
