#pragma once
#include "drilling/field/CoreAbility.h"
#include "drilling/field/CoreView.h"
#include "drilling/field/PlanetQuadTree.h"
#include "drilling/field/PlanetScenery.h"
#include "engine/scene/Scenes.h"

class EnemiesController;
class GravityService;
class IPlanetModeService;

/// Pulls ships towards the planet, and harder the further they stray.
class CampaignPointOfGravity : public Component {
public:
    float gravityStrength = 2, gravityBoundary = 1, boundaryPullForce = 4;
    FIELDS(gravityStrength, gravityBoundary, boundaryPullForce)
    NEEDS(_planets, _gravity)
    void OnStart() override;

private:
    IPlanetModeService* _planets = nullptr;
    GravityService* _gravity = nullptr;
};

/// Builds the planet of the present level: sky, core, stones, enemies. Keeps the stones around the ship in view, and
/// tells everybody when the core breaks.
class PlanetController : public Component {
public:
    std::string stone = "Stone", core = "Core";  // templates
    CampaignPointOfGravity* pointOfGravity = nullptr;
    BackgroundSpaceView* sky = nullptr;
    PlanetGround* ground = nullptr;
    CoreLight* light = nullptr;
    EnemiesController* enemies = nullptr;
    FIELDS(stone, core, pointOfGravity, sky, ground, light, enemies)
    void Inject(Scenes& scenes) { _services = &scenes.Services(); }

    void OnStart() override;
    void OnFixedUpdate() override;
    void OnDestroyed() override;

private:
    void OfferProbe();
    void BuildCore(int level);
    void SpawnAbility(const std::string& id);
    void BuildStones(int level);
    void OnCoreHealthChanged();
    Task<> DestroyPlanet();
    void OnLayerReached(int layer);
    Vec2 SpawnPoint() const;

    Container* _services = nullptr;
    IPlanetModeService* _planets = nullptr;
    std::unique_ptr<Core> _core;
    std::unique_ptr<CoreAttackData> _attackData;
    Ref<CoreView> _coreView;
    std::unique_ptr<PlanetQuadTree> _planetQuadTree;
    bool _isPlanetDestroyed = false;
    Subscriptions _subscriptions;
    Tasks _tasks;
};
void RegisterPlanetField();
