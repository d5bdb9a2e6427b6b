#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"

class Container;
class IShipPerkHandler;
class IWeaponPerkHandler;
class IEnemyPerkHandler;
class ICorePerkHandler;

struct CriticalHitData {
    IShipPerkHandler* ShipPerkHandler = nullptr;
    Vec2 TargetPosition;
    double SiphonedHealth = 0;  // 0 while the target lives
};
struct TargetDestroyedByDrillData {
    IShipPerkHandler* ShipPerkHandler = nullptr;
    Vec2 TargetPosition;
    std::string TargetTag;  // "Enemy", "Resource", "Core", "Boss"
    bool IsCritical = false;
    double SiphonedHealth = 0;
};

/// The moments of a fight that perks react to. One for each scene; where two sides fight, one for each side.
/// Handlers are registered before their spawn is raised: a perk finds a target there, or hears of it here.
class IPerkHandlerEvents {
public:
    Subject<IShipPerkHandler*> OnShipSpawn;
    /// After each notice to the health bars.
    Subject<IShipPerkHandler*> OnShipHealthChanged;
    Subject<TargetDestroyedByDrillData> OnTargetDestroyedByDrill;
    /// Of the drill. Comes after OnTargetDestroyedByDrill when both apply.
    Subject<CriticalHitData> OnCriticalHit;
    Subject<IWeaponPerkHandler*> OnWeaponSpawn;
    Subject<IEnemyPerkHandler*> OnEnemySpawn, OnEnemyDie;
    Subject<ICorePerkHandler*> OnCoreSpawn, OnCoreDestroy;
};

/// What perks can act on. Nothing leaves it before the scene ends.
class IPerksHandlerService {
public:
    void RegisterShipPerkHandler(IShipPerkHandler& handler) { _ships.push_back(&handler); }
    void RegisterWeaponPerkHandler(IWeaponPerkHandler& handler) { _weapons.push_back(&handler); }
    void RegisterCorePerkHandler(ICorePerkHandler& handler) { _core = &handler; }
    const std::vector<IShipPerkHandler*>& GetShipHandlers() const { return _ships; }
    const std::vector<IWeaponPerkHandler*>& GetWeaponHandlers() const { return _weapons; }
    /// Null before there is a core.
    ICorePerkHandler* GetCoreHandler() const { return _core; }

private:
    std::vector<IShipPerkHandler*> _ships;
    std::vector<IWeaponPerkHandler*> _weapons;
    ICorePerkHandler* _core = nullptr;
};

/// For every scene with a fight.
void InstallPerkHooks(Container& container);
