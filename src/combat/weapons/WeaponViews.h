#pragma once
#include "combat/perks/PerkData.h"
#include "combat/ship/Hits.h"
#include "combat/weapons/Projectile.h"

class AudioService;
class FightEvents;
class IVfxEvents;
class Random;
class Scenes;
class Weapon;

using WeaponDamageResults = std::vector<WeaponDamageResolverResult>;

/// One way of shooting. It looks for targets, fires at them, and hands each hit to the mode's resolver. It aims from
/// its own place along its own x axis.
class FireMode : public Component {
public:
    PerkType type = PerkType::Default;  // Default: from the start; else the perk that switches it on
    FIELDS(type)
    NEEDS(_targets, _damage, _vfxEvents, _fight, _pools, _audioService, _random, _scenes)

    PerkType GetId() const { return type; }
    virtual bool IsFireModeActive() const { return _active; }
    virtual void Init(::Weapon& weapon);
    /// Once each shot interval while the weapon is active.
    virtual void TryAndFire() {}
    virtual void ActivateFireMode(const PerkData& fireModeData) { _active = true; }
    virtual void DeactivateFireMode() { _active = false; }
    void SetOnDamageResult(Subject<WeaponDamageResults>& to) { _onDamageResult = &to; }

    /// Hits and ends of what it has fired.
    Subject<ProjectileCollisionEvent> OnProjectileHit;

protected:
    /// Another mode of the same weapon, by its object's name.
    template <class T = FireMode>
    T& Other(std::string_view name) const {
        if (T* found = dynamic_cast<T*>(FindOther(name))) return *found;
        throw std::logic_error(Name() + ": there is no such fire mode as " + std::string(name));
    }
    /// Degrees are counted from its own x axis.
    Vec2 Facing(float turned = 0) const;
    /// Within the weapon's cone and range, nearest first.
    std::vector<Collider*> FindTargets(float turned = 0) const;
    /// Towards the middle of the target, off by up to half the spread.
    Vec2 Aim(Vec2 from, const Collider& target, float spread = 0) const;
    /// It flies as far as the weapon reaches.
    void Launch(const std::string& projectile, Vec2 from, Vec2 direction, float speed, float rotationSpeed = 0);
    void MakePool(const std::string& projectile, int size) const { _pools->CreatePool(projectile, size); }

    /// A hit with the ship's damage, or with that of the weapon's explosions.
    WeaponDamageResults Damage(HitObjects hits, double fireModeMultiplier = 1) const;
    WeaponDamageResults DamageByExplosion(Vec2 at, float radius, double fireModeMultiplier = 1) const;
    void Publish(const WeaponDamageResults& results) const;
    /// With its light: everything around is hit.
    void Explode(Vec2 at, float radius) const;
    /// For what stays out while the weapon fires: true once it is full, false once it is empty.
    Subscription FollowEnergy(std::function<void(bool)> show) const;
    /// Nothing for a shot that has only come to its end.
    void HitTarget(const ProjectileCollisionEvent& event) const;
    /// Whoever is struck and stands in the fire takes both. No light: that is the caller's.
    void StrikeAndBurst(const ProjectileCollisionEvent& event, float radius, double fireModeMultiplier = 1) const;
    /// What a bullet does when it touches something or is spent.
    void Strike(const ProjectileCollisionEvent& event, std::string_view sound) const;

    void Play(std::string_view sound) const;
    void AttackSingleHit() const;
    void AttackMultiHit() const;
    void AttackBurnHit() const;

    Subject<WeaponDamageResults>* _onDamageResult = nullptr;
    bool _active = false;
    ::Weapon* Weapon = nullptr;
    std::unique_ptr<WeaponDamageParameters> _damageParameters;
    IWeaponTargetResolver* _targets = nullptr;
    IWeaponDamageResolver* _damage = nullptr;
    IVfxEvents* _vfxEvents = nullptr;
    FightEvents* _fight = nullptr;
    PoolService* _pools = nullptr;
    AudioService* _audioService = nullptr;
    Random* _random = nullptr;
    Scenes* _scenes = nullptr;

private:
    FireMode* FindOther(std::string_view name) const;
    WeaponDamageResults Request(HitObjects hits, double multiplier, double fireModeMultiplier) const;
};

/// A weapon as its presenter and its perks know it.
class IWeaponView {
public:
    virtual ~IWeaponView() = default;
    /// Its object is gone.
    virtual const Stream<>& GetOnDestroy() = 0;
    virtual bool IsDestroyed() const = 0;
    virtual void TryAndFire() = 0;
    /// All modes of the perk's type; those that are on already stay as they are.
    virtual void ActivateFireMode(const PerkData& fireMode) = 0;
    virtual void DeactivateFireMode(PerkType fireMode) = 0;
    virtual void SetOnDamageResult(Subject<WeaponDamageResults>& onDamageResult) = 0;
};

/// A weapon on a ship: the fire modes below it. Those inside another mode are fired by that one.
class BaseWeaponView : public Component, public IWeaponView {
public:
    void Init(Weapon& weapon);
    const Stream<>& GetOnDestroy() override { return _onDestroy; }
    bool IsDestroyed() const override { return Owner().IsDying(); }
    void TryAndFire() override;
    void ActivateFireMode(const PerkData& fireMode) override;
    void DeactivateFireMode(PerkType fireMode) override;
    void SetOnDamageResult(Subject<WeaponDamageResults>& onDamageResult) override;

    void OnCreated() override;
    void OnDestroyed() override { _onDestroy.Raise(); }

private:
    std::vector<FireMode*> _fireModes, _extraFireModes;
    Subject<> _onDestroy;
};

/// Which template shows the weapons of a group; ships' own weapons are groups of their own.
struct WeaponViewConfig {
    OrderedMap<std::string, std::string> Weapons;
    FIELDS(Weapons)
    /// Throws std::out_of_range for an unknown group.
    const std::string& GetWeaponTemplate(std::string_view weaponGroupId) const;
};

/// For every scene with a fight.
void InstallWeapons(Container& container);
void RegisterWeapons();
