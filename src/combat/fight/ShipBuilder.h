#pragma once
#include "combat/ship/Ship.h"
#include "combat/ship/ShipPerks.h"
#include "combat/ship/ShipPresenter.h"
#include "combat/weapons/CarriedWeapons.h"
#include "combat/weapons/WeaponPresenter.h"
#include "planets/data/PlanetData.h"

class IShipStatsProxy;
class ShipView;

/// What a mode makes of the player's ship, and where it appears.
struct ShipSetup {
    Vec2 place;
    float rotation = -90;                       // of its nose
    bool isFilmed = true;                       // the camera looks at it
    PlanetType planet = PlanetType::None;       // ships are stronger above planets that they like
    std::optional<double> minDamage;            // share of its damage that no defence stops; else the ship's own
    double damageFactor = 1, weaponFactor = 1;  // the mode's, for drill and weapons
    double damageReduction = 0;                 // share of all that hits it
    ChangeType healedBy = ChangeType::Instant;  // how health bars show what a perk heals
    std::function<void(Ship&)> changeShip;      // further bonuses, before anybody sees it
    std::function<void(Weapon&)> changeWeapon;
};

/// The player's ship in a fight with its weapons, and what perks do to both. It stops when the fight is decided.
class PlayerShip {
public:
    PlayerShip(const ShipSetup& setup, const ShipValues& values, const ShipData& data, Container& services);
    /// Until then it stands still, and its weapons are empty.
    void Start();
    void Stop();
    /// Into all weapons that do not fire just now, for fights in which time charges them.
    void AddEnergy(double energy);
    void UpdateStats();
    void ChangeWeapons(const std::function<void(Weapon&)>& change);

    Ship& GetShip() { return _ship; }
    ShipPresenter& GetPresenter() { return _presenter; }

private:
    /// One weapon and all that belongs to it.
    struct Armed {
        Armed(WeaponValues values, IWeaponView& view) : weapon(std::move(values)), perks(weapon, view) {}
        Weapon weapon;
        WeaponPerkHandler perks;
        std::unique_ptr<WeaponPresenter> presenter;
    };
    void Arm(const CarriedWeapon& carried, const ShipSetup& setup);
    Container& _services;
    Stat<double> _damageReduction;
    Ship _ship;
    ShipView& _view;
    ShipPerkHandler _perks;
    std::unique_ptr<ShipSurroundings> _surroundings;
    ShipPresenter _presenter;
    std::unique_ptr<WeaponSurroundings> _weaponSurroundings;
    std::vector<std::unique_ptr<Armed>> _weapons;
    Subscription _decided;
};

/// What the player's power makes of a ship above a planet of this kind.
ShipValues GetShipValues(const IShipStatsProxy& stats, PlanetType planet = PlanetType::None);

/// Builds the player's ship as he flies and equips it, and looks after it until the scene ends.
class ShipBuilder {
public:
    explicit ShipBuilder(Container& services) : _services(services) {}
    PlayerShip& Build(const ShipSetup& setup);
    /// Null before the fight has one.
    PlayerShip* GetShip() const { return _ship.get(); }
    void LateTick();
    void Dispose();

private:
    ShipValues GetValues(const ShipSetup& setup) const;
    Container& _services;
    std::unique_ptr<PlayerShip> _ship;
};
