#include "combat/ship/Gravity.h"

#include "engine/physics/Physics.h"

void GravityService::RegisterBody(Body& body) { _bodies.emplace_back(body); }

void GravityService::UnregisterBody(Body& body) {
    std::erase_if(_bodies, [&](const Ref<Body>& each) { return !each || each.Get() == &body; });
}

Vec2 GravityService::CalculateGravity(Vec2 place) const {
    Vec2 pull;
    for (const GravityData& point : _gravityData) {
        if (!point.Center) continue;
        const Vec2 way = point.Center->WorldPosition() - place;
        const float distance = way.Length();
        if (distance <= 0) continue;
        const float factor =
            distance <= point.Boundary ? 1 : std::pow(distance / point.Boundary, point.BoundaryStrength);
        pull += way.Unit() * (factor * point.Strength);
    }
    return pull;
}

void GravityService::FixedTick() {
    std::erase_if(_bodies, [](const Ref<Body>& body) { return !body; });
    for (const Ref<Body>& body : _bodies) body->AddForce(CalculateGravity(body->Place()));
}

void PointOfGravity::OnStart() {
    _gravity->RegisterGravity({Owner(), gravityStrength, gravityBoundary, boundaryPullForce});
}

void PointOfGravity::OnDestroyed() { _gravity->ClearGravity(); }

void InstallGravity(Container& container) { container.Bind<GravityService>(); }
