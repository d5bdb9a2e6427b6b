#include "drilling/run/TargetSearch.h"

#include "engine/physics/Physics.h"

namespace {
/// Of two at the same distance.
int TargetPriority(const std::string& tag) {
    return tag == "Enemy" ? 1 : tag == "Resource" ? 2 : tag == "Core" ? 3 : 4;
}
}  // namespace

CampaignWeaponTargetResolver::CampaignWeaponTargetResolver(Physics& physics)
    : _physics(physics), _layerMask(Layers::Mask({"Resource", "Enemy", "Core"})) {}

std::vector<Collider*> CampaignWeaponTargetResolver::FindTargetsInCone(Vec2 start, Vec2 direction, float angle,
                                                                       float radius) {
    std::vector<Collider*> found = FindTargetsInCircle(start, radius);
    const float cosHalf = std::cos(angle / 2 * DegreesToRadians);
    std::erase_if(found, [&](const Collider* collider) {
        const Vec2 way = collider->Bounds().Centre() - start;
        return way != Vec2{} && Dot(direction, way.Unit()) < cosHalf;
    });
    SortBy(found, [](const Collider* collider) { return TargetPriority(collider->Owner().Tag()); });
    SortBy(found, [&](const Collider* c) { return (c->Owner().WorldPosition() - start).LengthSquared(); });
    return found;
}

std::vector<Collider*> CampaignWeaponTargetResolver::FindTargetsInCircle(Vec2 start, float radius) {
    std::vector<Collider*> found;
    FindTargetsInCircleNonAlloc(start, radius, found);
    return found;
}
int CampaignWeaponTargetResolver::FindTargetsInCircleNonAlloc(Vec2 start, float radius,
                                                              std::vector<Collider*>& results) {
    results.clear();
    _physics.Overlap(start, radius, _layerMask, results);
    return int(results.size());
}
std::vector<Collider*> CampaignWeaponTargetResolver::FindTargetsInLine(Vec2 start, Vec2 end) {
    std::vector<Hit> hits;
    _physics.Cast(start, end, _layerMask, hits);
    std::vector<Collider*> found;
    for (const Hit& hit : hits) found.push_back(hit.collider);
    return found;
}
Collider* CampaignWeaponTargetResolver::FindTargetInDirection(Vec2 start, Vec2 direction, float range) {
    const auto hit = _physics.CastFirst(start, start + direction.Unit() * range, _layerMask);
    return hit ? hit->collider : nullptr;
}

void InstallTargetSearch(Container& container) {
    container.Bind<CampaignWeaponTargetResolver>().As<IWeaponTargetResolver>();
}
