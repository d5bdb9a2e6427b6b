#pragma once
#include "app/config/ConfigReference.h"
#include "combat/bosses/Boss.h"
#include "engine/core/Task.h"
#include "engine/scene/Object.h"

class Animator;
class Body;
class BossAttack;
class Clock;
class Emitter;
class IVfxEvents;
class Random;
class Scenes;
class Sprite;
class Templates;

/// One part as it is seen and hit. It burns red when it is hurt; once it has broken off, its place smokes.
class BossPartView : public Component {
public:
    double weakPointMultiplier = 1;
    Sprite* sprite = nullptr;
    Emitter* smoke = nullptr;
    FIELDS(weakPointMultiplier, sprite, smoke)
    NEEDS(_clock, _vfx)
    void SetPart(BossPart& part);
    BossPart* GetPart() const { return _part; }
    /// It tumbles away; nothing if it is lost already.
    void Burst();
    void OnUpdate() override;

private:
    void Lose();
    void Tumble(float delta);
    Clock* _clock = nullptr;
    IVfxEvents* _vfx = nullptr;
    BossPart* _part = nullptr;
    bool _isLost = false;
    float _pain = 0;    // 1 at a hit, then less and less
    float _tumble = 0;  // 1 as it breaks off, 0 once it is gone
    Subscriptions _subscriptions;
};

/// A boss in the scene. It turns to the ship and gathers its strength, attacks, rests, swims after the ship, and begins
/// again; its attacks take turns, the first one is drawn. Its down faces the ship.
class BossView : public Component {
public:
    float prepareAttackDuration = 1.5f, moveDuration = 2;
    float moveSpeed = 5, rotationSpeed = 5;  // the second: share of the turn that is left, each second
    float minTargetDistance = 10;            // it comes no closer
    BossPartView* mainPart = nullptr;
    Animator* body = nullptr;
    Emitter* charge = nullptr;  // light that gathers before an attack
    FIELDS(prepareAttackDuration, moveDuration, moveSpeed, rotationSpeed, minTargetDistance, mainPart, body, charge)
    NEEDS(_random, _vfx)
    void Initialize(const BossData& data);
    Boss& GetBoss() const { return *_boss; }
    /// From a preparation on. The target outlives the fight.
    void Start(Object& target);
    /// With all that it has in the air.
    void Stop();

    void OnCreated() override;
    void OnFixedUpdate() override;
    void OnDestroyed() override { Stop(); }

private:
    Task<> Live();
    void Die();
    Random* _random = nullptr;
    IVfxEvents* _vfx = nullptr;
    std::vector<BossPartView*> _weakParts;
    std::vector<BossAttack*> _attacks;
    std::unique_ptr<Boss> _boss;
    Subscription _died;
    size_t _next = 0;  // attack
    Ref<Object> _target;
    bool _turns = false, _swims = false;
    Task<> _life;
};

/// assets/config/BossSpawnConfig.json
struct BossLook {
    std::string View, Portrait;  // templates: for the fight, and for menus
    FIELDS(View, Portrait)
};
struct BossSpawnConfig {
    OrderedMap<std::string, BossLook> BossViews;
    FIELDS(BossViews)
    /// Throws for an unknown id.
    const BossLook& Find(const std::string& id) const;
    /// "Matriarch".
    static std::string GetName(std::string_view id);
};

/// Makes a boss in the present scene. Throws for an id that has no looks.
class BossFactory {
public:
    BossFactory(ConfigReference<BossSpawnConfig>& config, Templates& templates, Scenes& scenes)
        : _config(config), _templates(templates), _scenes(scenes) {}
    /// Weapons find it on this layer of the physics.
    BossView& Create(const BossData& data, Vec2 position, std::string_view layer = "Enemy");

private:
    ConfigReference<BossSpawnConfig>& _config;
    Templates& _templates;
    Scenes& _scenes;
};
void RegisterBosses();
