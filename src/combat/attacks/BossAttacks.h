#pragma once
#include "combat/attacks/AttackTelegraph.h"
#include "combat/attacks/ShootingPatterns.h"
#include "combat/ship/Hits.h"

class IVfxEvents;
class Scenes;

/// One attack of a boss or a core. Whoever owns it starts them one at a time. What it has in the air ends with a stop.
class BossAttack : public Component {
public:
    double damageMultiplier = 1;
    float recoverDuration = 2;
    FIELDS(damageMultiplier, recoverDuration)
    NEEDS(_poolService, _shipDamageResolver, _clock, _random, _vfx, _scenes)
    void SetAttackData(const IAttackData& data) { AttackData = &data; }
    /// At its end it tells how many seconds to rest; never after a stop.
    virtual Task<> Attack(std::function<void(float)> onFinish) = 0;
    virtual void Stop();
    /// Which of its owner's poses tells of it: "Preparation2", then "Shoot2". 0: it comes without one.
    virtual int Pose() const { return 0; }

    void OnCreated() override;
    void OnDestroyed() override { Stop(); }

protected:
    CancelToken Begin();
    ShotOrigin Gun();
    /// Whether it landed.
    bool HitShip(Object& ship);
    PoolService* _poolService = nullptr;
    Random* _random = nullptr;
    IVfxEvents* _vfx = nullptr;
    Scenes* _scenes = nullptr;

private:
    void OnShotHit(const ProjectileCollisionEvent& hit);
    Clock* _clock = nullptr;
    const IAttackData* AttackData = nullptr;
    IShipDamageResolver* _shipDamageResolver = nullptr;
    EntityDamageParameters _damageParameters;
    Subject<ProjectileCollisionEvent> _onProjectileHit;
    Subject<> _onStop;
    Subscription _hits;
    std::unique_ptr<CancelSource> _running;
};

/// A burst of stray shots towards wherever its owner looks: down.
class BossAttackBulletGatling : public BossAttack {
public:
    float projectileSpeed = 5, shotsPerSecond = 20;
    int shotAmount = 30;
    float shotSpread = 30, shotRange = 10;
    std::string projectile = "CoreShot";  // template
    FIELDS_WITH(BossAttack, projectileSpeed, shotsPerSecond, shotAmount, shotSpread, shotRange, projectile)
    Task<> Attack(std::function<void(float)> onFinish) override;
    int Pose() const override { return 1; }
    void OnCreated() override;
};

/// Arms of shots that turn around its owner.
class BossAttackBulletSpiral : public BossAttack {
public:
    float projectileSpeed = 5, shotsPerSecond = 20;
    int shotDirectionAmount = 4, shotAmountPerDirection = 30;
    float shotAnglePerDirection = 90, shotRange = 10;  // how far each arm turns
    std::string projectile = "CoreShot";
    FIELDS_WITH(BossAttack, projectileSpeed, shotsPerSecond, shotDirectionAmount, shotAmountPerDirection,
                shotAnglePerDirection, shotRange, projectile)
    Task<> Attack(std::function<void(float)> onFinish) override;
    int Pose() const override { return 3; }
    void OnCreated() override;
};

/// Cones around the attacker fill with red, and strike when they are full.
class WarnedAttack : public BossAttack {
public:
    WarnedAttack() { recoverDuration = 1; }
    float telegraphDuration = 3, telegraphRange = 10, telegraphAnglePerDirection = 90;
    int telegraphDirectionAmount = 4;
    float totalAttackSpread = 360;
    float telegraphFadeoutDuration = 0.5f;
    std::string telegraph = "AttackWarning";  // template
    FIELDS_WITH(BossAttack, telegraphDuration, telegraphRange, telegraphAnglePerDirection, telegraphDirectionAmount,
                totalAttackSpread, telegraphFadeoutDuration, telegraph)
    void Stop() override;
    void OnCreated() override;

protected:
    /// Done when it has struck.
    Task<> Warn(float angle, CancelToken token);
    /// Degrees from each cone to the next.
    float Interval() const { return totalAttackSpread / float(telegraphDirectionAmount); }
    virtual void Strike(AttackTelegraph& warning, CancelToken token) = 0;
    Tasks _tasks;

private:
    Task<> PutAway(AttackTelegraph& warning, CancelToken token);
    std::vector<Ref<AttackTelegraph>> _telegraphs;
};

/// One cone after the other, the first at the ship. Whoever still touches the red when one is full is struck; behind a
/// stone nobody is.
class BossAttackSmashCombo : public WarnedAttack {
public:
    float telegraphInterval = 1;
    FIELDS_WITH(WarnedAttack, telegraphInterval)
    NEEDS_WITH(WarnedAttack, _physics)
    Task<> Attack(std::function<void(float)> onFinish) override;
    int Pose() const override { return 2; }

protected:
    void Strike(AttackTelegraph& warning, CancelToken token) override;

private:
    Physics* _physics = nullptr;
};

/// Cones that end in shots across them. The next ones stand a little further round. The last ones still fill and shoot
/// while their owner rests.
class BossAttackTelegraphProjectiles : public WarnedAttack {
public:
    float delayBetweenRotations = 1, rotationStep = 45;
    int numberOfRotations = 5;
    FIELDS_WITH(WarnedAttack, delayBetweenRotations, rotationStep, numberOfRotations)
    Task<> Attack(std::function<void(float)> onFinish) override;
    void OnCreated() override;

protected:
    void Strike(AttackTelegraph& warning, CancelToken token) override;

private:
    std::unique_ptr<ShootingPattern> _pattern;
};
void RegisterAttacks();
