#pragma once
#include "combat/ship/Hits.h"

class Physics;

/// What weapons may shoot at in a run: stones, enemies and the core.
class CampaignWeaponTargetResolver : public IWeaponTargetResolver {
public:
    explicit CampaignWeaponTargetResolver(Physics& physics);
    std::vector<Collider*> FindTargetsInCone(Vec2 start, Vec2 direction, float angle, float radius) override;
    std::vector<Collider*> FindTargetsInCircle(Vec2 start, float radius) override;
    int FindTargetsInCircleNonAlloc(Vec2 start, float radius, std::vector<Collider*>& results) override;
    std::vector<Collider*> FindTargetsInLine(Vec2 start, Vec2 end) override;
    Collider* FindTargetInDirection(Vec2 start, Vec2 direction, float range) override;

private:
    Physics& _physics;
    const uint32_t _layerMask;
};
