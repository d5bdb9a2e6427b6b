#pragma once
#include "combat/attacks/AttackTelegraph.h"
#include "combat/attacks/ShootingPatterns.h"
#include "combat/ship/Hits.h"

class IVfxEvents;
class Scenes;

/// One attack of a boss or a core. Whoever owns it starts them one at a time.
class BossAttack : public Component {
public:
    void Inject(PoolService& pools, IShipDamageResolver& damage, Clock& clock, Random& random, IVfxEvents& vfx,
                Scenes& scenes);
    void SetAttackData(const IAttackData& data) { AttackData = &data; }
    /// At its end it tells how many seconds to rest; never after a stop.
    virtual Task<> Attack(std::function<void(float)> onFinish) = 0;
    virtual void Stop() = 0;

protected:
    /// Whether it landed.
    bool HitShip(Object& ship, double damageMultiplier);
    const IAttackData* AttackData = nullptr;
    PoolService* _poolService = nullptr;
    Clock* _clock = nullptr;
    Random* _random = nullptr;
    IVfxEvents* _vfx = nullptr;
    Container* _services = nullptr;

private:
    IShipDamageResolver* _shipDamageResolver = nullptr;
    EntityDamageParameters _damageParameters;
};

/// Cones around the attacker warn; each ends in shots across it. The next ones stand a little further round.
class BossAttackTelegraphProjectiles : public BossAttack {
public:
    float telegraphDuration = 3, delayBetweenRotations = 1, telegraphRange = 10, telegraphAnglePerDirection = 90;
    int telegraphDirectionAmount = 4;
    float totalAttackSpread = 360, rotationStep = 45;
    int numberOfRotations = 5;
    float recoverDuration = 1;  // the last cones still fill and shoot meanwhile
    double damageMultiplier = 1;
    float telegraphFadeoutDuration = 0.5f;
    std::string telegraph = "AttackWarning";  // template
    FIELDS(telegraphDuration, delayBetweenRotations, telegraphRange, telegraphAnglePerDirection,
           telegraphDirectionAmount, totalAttackSpread, rotationStep, numberOfRotations, recoverDuration,
           damageMultiplier, telegraphFadeoutDuration, telegraph)

    Task<> Attack(std::function<void(float)> onFinish) override;
    void Stop() override;
    void OnCreated() override;
    void OnDestroyed() override { Stop(); }

private:
    Task<> Warn(float angle, CancelToken token);
    void OnHit(const ProjectileCollisionEvent& hit);
    std::unique_ptr<ShootingPattern> _pattern;
    std::vector<Ref<AttackTelegraph>> _telegraphs;
    Subject<ProjectileCollisionEvent> _onProjectileHit;
    Subject<> _onStop;
    Subscription _hits;
    std::unique_ptr<CancelSource> _running;
    Tasks _tasks;
};
void RegisterAttacks();
