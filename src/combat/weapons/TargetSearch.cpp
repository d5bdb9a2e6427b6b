#include "combat/weapons/TargetSearch.h"

#include "engine/physics/Physics.h"

TargetSearch::TargetSearch(Physics& physics, std::initializer_list<std::string_view> layers,
                           std::vector<std::string> tags, bool seesEdges)
    : _physics(physics), _layerMask(Layers::Mask(layers)), _tags(std::move(tags)), _seesEdges(seesEdges) {}

std::vector<Collider*> TargetSearch::FindTargetsInCone(Vec2 start, Vec2 direction, float angle, float radius) {
    std::vector<Collider*> found = FindTargetsInCircle(start, radius);
    const float cosHalf = std::cos(angle / 2 * DegreesToRadians);
    const auto isInside = [&](Vec2 point) {
        const Vec2 way = point - start;
        return way == Vec2{} || Dot(direction, way.Unit()) >= cosHalf;
    };
    std::erase_if(found, [&](const Collider* collider) {
        const Rect body = collider->Bounds();
        if (isInside(body.Centre())) return false;
        const Vec2 corners[]{
            {body.x, body.y}, {body.Right(), body.y}, {body.x, body.Bottom()}, {body.Right(), body.Bottom()}};
        return !_seesEdges || std::ranges::none_of(corners, isInside);
    });
    SortBy(found, [this](const Collider* c) { return std::ranges::find(_tags, c->Owner().Tag()) - _tags.begin(); });
    SortBy(found, [&](const Collider* c) { return (c->Owner().WorldPosition() - start).LengthSquared(); });
    return found;
}

std::vector<Collider*> TargetSearch::FindTargetsInCircle(Vec2 start, float radius) {
    std::vector<Collider*> found;
    FindTargetsInCircle(start, radius, found);
    return found;
}
void TargetSearch::FindTargetsInCircle(Vec2 start, float radius, std::vector<Collider*>& results) {
    results.clear();
    _physics.Overlap(start, radius, _layerMask, results);
}
std::vector<Collider*> TargetSearch::FindTargetsInLine(Vec2 start, Vec2 end) {
    std::vector<Hit> hits;
    _physics.Cast(start, end, _layerMask, hits);
    std::vector<Collider*> found;
    for (const Hit& hit : hits) found.push_back(hit.collider);
    return found;
}
Collider* TargetSearch::FindTargetInDirection(Vec2 start, Vec2 direction, float range) {
    const auto hit = _physics.CastFirst(start, start + direction.Unit() * range, _layerMask);
    return hit ? hit->collider : nullptr;
}
