#pragma once
#include "engine/scene/Object.h"

class Body;

/// A place that pulls: with `Strength` up to `Boundary` away, beyond it harder by the power of the distance.
struct GravityData {
    Ref<Object> Center;
    float Strength = 9.8f, Boundary = 10, BoundaryStrength = 5;
};

/// Pulls ships, and some shots, towards the planet.
class GravityService {
public:
    void RegisterBody(Body& body);
    void UnregisterBody(Body& body);
    void ClearBodies() { _bodies.clear(); }
    void RegisterGravity(const GravityData& gravity) { _gravityData.push_back(gravity); }
    void ClearGravity() { _gravityData.clear(); }
    Vec2 GetGravityDirection(const Object& object) const { return CalculateGravity(object.WorldPosition()); }
    Vec2 CalculateGravity(Vec2 place) const;
    void FixedTick();

private:
    std::vector<Ref<Body>> _bodies;
    std::vector<GravityData> _gravityData;
};

/// Makes its object such a place.
class PointOfGravity : public Component {
public:
    float gravityStrength = 9.8f, gravityBoundary = 10, boundaryPullForce = 5;
    FIELDS(gravityStrength, gravityBoundary, boundaryPullForce)
    NEEDS(_gravity)
    void OnStart() override;
    /// Takes all other places along: a planet that ends, ends its pull.
    void OnDestroyed() override;

private:
    GravityService* _gravity = nullptr;
};
