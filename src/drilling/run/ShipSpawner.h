#pragma once
#include "app/config/ConfigLoader.h"
#include "combat/run/RunState.h"
#include "combat/ship/PerkHandlers.h"
#include "combat/ship/Ship.h"
#include "combat/ship/ShipPresenter.h"
#include "combat/ship/ShipView.h"
#include "combat/weapons/WeaponPresenter.h"
#include "planets/data/PlanetServices.h"

class GravityService;
class IShipStatsProxy;
class ShipStatService;

/// Brings the player's ship with its weapons into a level: their numbers from what he flies and wears, changed by the
/// planet, their place above the outermost ring.
class CampaignSpawnerService {
public:
    CampaignSpawnerService(ShipFactory& factory, ConfigReference<ShipSpawnConfig>& config, IPlanetModeService& planets,
                           IPlanetModeEvents& planetEvents, ShipService& shipService, ShipStatService& ships,
                           IShipStatsProxy& stats, ILevelProgressionService& run, ILevelProgressionEvents& runEvents,
                           CameraService& camera, GravityService& gravity, Random& random, Container& services)
        : _factory(factory),
          _config(config),
          _planets(planets),
          _planetEvents(planetEvents),
          _shipService(shipService),
          _ships(ships),
          _stats(stats),
          _run(run),
          _runEvents(runEvents),
          _camera(camera),
          _gravity(gravity),
          _random(random),
          _services(services) {}
    void Initialize();
    void LateTick();
    void Dispose();

private:
    ShipValues GetShipValues() const;
    void ApplyPlanetToShip(Ship& ship);
    void SpawnShip();
    void AddWeapons();
    void AddWeapon(const std::string& id, const std::string& groupId, int level, int slotIndex);
    void ApplyPlanetToWeapon(Weapon& weapon);
    /// A bonus that lasts as long as the level.
    Stat<double>& Bonus(double value, PlanetProperties property);
    ShipFactory& _factory;
    ConfigReference<ShipSpawnConfig>& _config;
    IPlanetModeService& _planets;
    IPlanetModeEvents& _planetEvents;
    ShipService& _shipService;
    ShipStatService& _ships;
    IShipStatsProxy& _stats;
    ILevelProgressionService& _run;
    ILevelProgressionEvents& _runEvents;
    CameraService& _camera;
    GravityService& _gravity;
    Random& _random;
    Container& _services;
    std::vector<std::unique_ptr<Stat<double>>> _planetBonuses;
    std::unique_ptr<Ship> _ship;
    std::unique_ptr<IShipPerkHandler> _perkHandler;
    std::unique_ptr<ShipSurroundings> _surroundings;
    std::unique_ptr<ShipPresenter> _presenter;
    /// One weapon and all that belongs to it.
    struct Armed {
        Armed(WeaponValues values, IWeaponView& view) : weapon(std::move(values)), perkHandler(weapon, view) {}
        Weapon weapon;
        CampaignWeaponPerkHandler perkHandler;
        std::unique_ptr<WeaponPresenter> presenter;
    };
    std::vector<std::unique_ptr<Armed>> _weapons;
    std::unique_ptr<WeaponSurroundings> _weaponSurroundings;
    Subscriptions _subscriptions;
};
