#include "combat/attacks/BossAttacks.h"

#include "combat/effects/VfxEvents.h"
#include "engine/core/Random.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Templates.h"

void BossAttack::Inject(PoolService& pools, IShipDamageResolver& damage, Clock& clock, Random& random, IVfxEvents& vfx,
                        Scenes& scenes) {
    _poolService = &pools, _shipDamageResolver = &damage, _clock = &clock, _random = &random, _vfx = &vfx;
    _services = &scenes.Services();
}

bool BossAttack::HitShip(Object& ship, double damageMultiplier) {
    _damageParameters.SetParameters(AttackData->Damage(), damageMultiplier, 1, AttackData->MinDamageMultiplier(),
                                    AttackData->Defense(), 1, 1);
    Object* const target = &ship;
    return !_shipDamageResolver->ApplyBodyDamage(_damageParameters, HitObjects(&target, 1)).empty();
}

void BossAttackTelegraphProjectiles::OnCreated() {
    _pattern = ShootingPatternFactory::Create(Get<IShootingPatterData>());
    _pattern->PreparePool(*_poolService);
    _poolService->CreatePool(telegraph, telegraphDirectionAmount);
    _hits = _onProjectileHit.Subscribe([this](const ProjectileCollisionEvent& hit) { OnHit(hit); });
}

Task<> BossAttackTelegraphProjectiles::Attack(std::function<void(float)> onFinish) {
    _running = std::make_unique<CancelSource>();
    const CancelToken token = _running->Token();
    float angle = float(_random->Range(0.0, 360.0));
    for (int rotation = 0; rotation < numberOfRotations; rotation++) {
        if (rotation > 0) co_await Seconds(double(delayBetweenRotations), token);
        for (int i = 0; i < telegraphDirectionAmount; i++)
            _tasks.Run(Warn(angle + totalAttackSpread / float(telegraphDirectionAmount) * float(i), token));
        angle = std::fmod(angle + rotationStep, 360.0f);
    }
    onFinish(recoverDuration);
}

Task<> BossAttackTelegraphProjectiles::Warn(float angle, CancelToken token) {
    auto* warning = _poolService->GetObjectFromPool<AttackTelegraph>(telegraph, *_services);
    if (!warning) co_return;
    _telegraphs.emplace_back(warning);
    warning->Owner().SetWorldPosition(Owner().WorldPosition());
    warning->Owner().SetWorldRotation(angle);
    warning->SetRange(telegraphRange, telegraphAnglePerDirection, telegraphFadeoutDuration);
    co_await warning->Play(telegraphDuration, telegraphRange, telegraphAnglePerDirection, token);
    const ShotOrigin origin{Owner(), *_poolService, *_services, *_clock, *_random, _onStop, _onProjectileHit};
    _tasks.Run(_pattern->Shoot(warning->Forward(), origin, telegraphAnglePerDirection, telegraphRange, token));
    warning->Stop();
    co_await Seconds(double(telegraphFadeoutDuration), token);
    std::erase(_telegraphs, Ref<AttackTelegraph>(warning));
    warning->ReturnToPool();
}

void BossAttackTelegraphProjectiles::OnHit(const ProjectileCollisionEvent& hit) {
    if (hit.IsExpired) return hit.Projectile->ProjectileFinished();
    const bool isShip = hit.Target->Tag() == "Ship";
    if (!isShip && hit.Target->Tag() != "Resource") return;
    ShowVfxEvent spark;
    spark.Position = hit.Position;
    spark.Rotation = hit.Velocity.Angle() + 180;
    _vfx->ShowSparkVFX.Raise(spark);
    if (!isShip || HitShip(*hit.Target, damageMultiplier)) hit.Projectile->ProjectileFinished();
}

void BossAttackTelegraphProjectiles::Stop() {
    if (_running) _running->Cancel();
    _onStop.Raise();
    for (const auto& warning : std::exchange(_telegraphs, {}))
        if (warning) warning->ReturnToPool();
}

void RegisterAttacks() {
    Templates::Register<WarningCone>("warningCone");
    Templates::Register<AttackTelegraph>("AttackTelegraph");
    Templates::Register<ShootingPatternRandomData>("shootRandomly");
    Templates::Register<ShootingPatternSequenceData>("shootInSequence");
    Templates::Register<ShootingPatternShotgunData>("shootBursts");
    Templates::Register<BossAttackTelegraphProjectiles>("BossAttackTelegraphProjectiles");
}
