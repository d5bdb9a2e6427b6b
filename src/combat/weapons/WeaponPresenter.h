#pragma once
#include "combat/weapons/CarriedWeapons.h"
#include "combat/weapons/WeaponViews.h"

class FightEvents;
class IPerkHandlerEvents;
class IPerksHandlerService;
class IWeaponPerkHandler;
class Ship;

/// A weapon begins to fire, or to charge.
struct EnergyStateChangedEvent {
    ::Weapon* Weapon = nullptr;
    int SlotIndex = 0;
};
/// One for each scene with a fight. Gauges that come late hear all that was.
class IWeaponEvents {
public:
    ReplaySubject<EnergyStateChangedEvent> OnEnergyStateChangedEvent;
};

/// What weapons need of the scene: container.Make<WeaponSurroundings>().
struct WeaponSurroundings {
    FightEvents& fight;
    IWeaponEvents& events;
    IPerksHandlerService& handlers;
    IPerkHandlerEvents& hooks;
    Clock& clock;
};

/// Runs a weapon of the ship: it charges with what drilling brings; once full it fires by itself until it is empty.
/// What is collected meanwhile is lost. Every life of the ship begins with full weapons.
///
///     auto& view = templates.Instantiate<BaseWeaponView>(…);  view.Init(weapon);
///     WeaponPresenter presenter(weapon, view, perkHandler, slot, ship.OnEnergyCollected, ship.OnWeaponDamage, …);
///     presenter.Init(ship);  presenter.Start();             then UpdateStats in each late tick
class WeaponPresenter {
public:
    /// The weapon that is built into the ship has the slot after the last one.
    WeaponPresenter(::Weapon& weapon, IWeaponView& weaponView, IWeaponPerkHandler& weaponPerkHandler, int slotIndex,
                    const Stream<double>& onEnergyCollected, Subject<WeaponDamageResults>& onWeaponDamage,
                    const WeaponSurroundings& surroundings)
        : Weapon(weapon),
          _view(&weaponView),
          _perkHandler(weaponPerkHandler),
          _slotIndex(slotIndex),
          _onEnergyCollected(onEnergyCollected),
          _onWeaponDamage(onWeaponDamage),
          _around(surroundings) {}

    void Init(const Ship& ship);
    /// Half a second later it is full and fires.
    void Start();
    void AddEnergy(double energy);
    /// Empties it until the ship lives again.
    void Stop();
    void Revive();
    void UpdateStats() { Weapon.UpdateStats(); }

    ::Weapon& Weapon;

private:
    void SubscribeToFight();
    void OnEnergyChanged();
    void Activate();
    void Deactivate();
    void Fire();
    void PublishState();
    void Destroy();

    IWeaponView* _view;  // null once its object is gone
    IWeaponPerkHandler& _perkHandler;
    const int _slotIndex;
    const Stream<double> _onEnergyCollected;
    Subject<WeaponDamageResults>& _onWeaponDamage;
    const WeaponSurroundings _around;
    ShipBonuses _bonuses;
    double _nextShot = 0;
    Subscriptions _gameplay;
    Subscription _recharge, _refill, _firing;
};
