#include "drilling/run/ShipSpawner.h"

#include "backend/reports/Analytics.h"
#include "combat/perks/PerkHooks.h"
#include "combat/ship/GameCamera.h"
#include "combat/ship/Gravity.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/ItemStats.h"
#include "power/ships/ShipStatService.h"
#include "power/stats/ShipStatsProxy.h"

void CampaignSpawnerService::Initialize() {
    _ship = std::make_unique<Ship>(GetShipValues(), _random);
    ApplyPlanetToShip(*_ship);
    if (const double ratio = _run.GetLastShipHealthRatio(); ratio > 0)
        _ship->OverrideCurrentHealth(ratio * _ship->TotalMaxHealth.Value());
    SpawnShip();
}

ShipValues CampaignSpawnerService::GetShipValues() const {
    const BaseShipConfig& base = _ships.GetBaseShipConfig();
    const PlanetType type = _planets.GetSelectedPlanetType();
    const auto here = [&](StatGroup group) { return _stats.GetStat(group, type); };
    const auto stat = [&](StatGroup group) { return _stats.GetStat(group); };
    const auto share = [&](StatGroup group) { return _stats.GetStat(group) / 100; };
    ShipValues ship;
    ship.MaxHealth = here(StatGroup::Health);
    ship.Defense = here(StatGroup::Defense);
    ship.Damage = here(StatGroup::Damage);
    ship.Speed = here(StatGroup::Speed);
    ship.HealthConsumption = base.HealthConsumption;
    ship.VariableKnockBack = base.VariableKnockBack;
    ship.MaxSpeed = stat(StatGroup::MaxSpeed);
    ship.DamageReductionCoefficient = base.DamageReductionCoefficient;
    ship.FixedKnockBack = base.FixedKnockBack;
    ship.FixedSpeed = base.FixedSpeed;
    ship.StunDuration = base.StunDuration;
    ship.HealthSiphon = share(StatGroup::LifeSteal);
    ship.InvincibilityDuration = base.InvincibilityDuration;
    ship.CriticalRate = share(StatGroup::CriticalChance);
    ship.CriticalMultiplier = 1 + share(StatGroup::CriticalDamage);
    ship.WeaponSlots = _ships.GetSelectedShipData().WeaponSlotsCount;
    ship.AntiBounce = stat(StatGroup::AntiBounce);
    ship.DodgeChance = share(StatGroup::DodgeChance);
    ship.MinDamage = base.DamageMin;
    ship.WeaponActivationSecondsMultiplier = stat(StatGroup::WeaponActivationSecondsMultiplier);
    ship.WeaponRechargeRateMultiplier = stat(StatGroup::WeaponRechargeRateMultiplier);
    ship.WeaponDamageBoostMultiplier = stat(StatGroup::WeaponDamageBoostMultiplier);
    ship.WeaponFireRateMultiplier = stat(StatGroup::WeaponFireRateMultiplier);
    ship.WeaponHealthSiphonMultiplier = base.WeaponHealthSiphonMultiplier;
    return ship;
}

Stat<double>& CampaignSpawnerService::Bonus(double value, PlanetProperties property) {
    return *_planetBonuses.emplace_back(
        std::make_unique<Stat<double>>(value, "PlanetProperty." + std::string(NameOf(property))));
}

void CampaignSpawnerService::ApplyPlanetToShip(Ship& ship) {
    for (const auto& [property, value] : _planets.GetSelectedPlanetProperties()) {
        const double share = value / 100;
        switch (property) {
            case PlanetProperties::HealthDrain:
                ship.AddHealthDrain(share * _planets.GetSelectedPlanetCoreData(_run.GetCurrentLevel()).Health);
                break;
            case PlanetProperties::Lifesteal: ship.HealthSiphonBuff.AddBonus(Bonus(share, property)); break;
            case PlanetProperties::DrillDamage: ship.TrueDamageMultiplier.AddBonus(Bonus(share, property)); break;
            case PlanetProperties::CriticalChance: ship.TotalCriticalRate.AddBonus(Bonus(share, property)); break;
            case PlanetProperties::MovementSpeed: ship.TotalSpeed.AddBonus(Bonus(value, property)); break;  // points
            case PlanetProperties::DamageReduction:
                ship.DamageReductionMultiplier.AddBonus(Bonus(share, property));
                break;
            default: break;  // of weapons, enemies and the core
        }
    }
}

void CampaignSpawnerService::SpawnShip() {
    const auto& layers = _planets.GetSelectedPlanetLayerData();
    const Vec2 place = _config->SpawnPositionOffset + Vec2{0, layers.empty() ? 0 : layers.front().Radius};
    ShipView& view = _factory.Create(_ships.GetSelectedShipData().ShipId, place, -90);
    auto& hooks = _services.Get<IPerkHandlerEvents>();
    auto& events = _services.Get<IShipGameEvents>();
    _perkHandler = std::make_unique<CampaignShipPerkHandler>(*_ship, view, events, hooks);
    _surroundings = _services.Make<ShipSurroundings>();
    _presenter = std::make_unique<ShipPresenter>(*_ship, view, *_perkHandler, _runEvents.OnRevive, *_surroundings);
    _shipService.RegisterShipView(view);
    _camera.RegisterTarget(view.Owner());
    view.Init(*_presenter, events.OnFreezeShip, _runEvents.OnHeal);
    _shipService.RegisterShip(*_presenter);
    _presenter->Init();
    _presenter->Start();
    _subscriptions +=
        _planetEvents.OnCoreDestroyed().Subscribe([this](const CoreDestroyedEvent&) { _presenter->Stop(); });
    _gravity.RegisterBody(view.GetRigidBody());
    AddWeapons();
}

// ---- weapons

void CampaignSpawnerService::AddWeapons() {
    _weaponSurroundings = _services.Make<WeaponSurroundings>();
    const ShipData& ship = _ships.GetSelectedShipData();
    const SlotGroup& weapons = _services.Get<IEquipmentService>().Loadout().GetSlotGroup(Loadout::WeaponKey);
    for (const Slot& slot : weapons.Slots) {
        if (!slot.Item || slot.Index >= ship.WeaponSlotsCount) continue;
        const Item& item = *slot.Item;
        AddWeapon(item.Id, item.ItemGroupId, weapons.Level, slot.Index);
        _services.Get<AnalyticsEventsSender>().RecordEvent("equipped_weapon_items",
                                                           {{"weapon_string_id", item.Id},
                                                            {"rarity", std::string(NameOf(item.Rarity))},
                                                            {"level", weapons.Level},
                                                            {"type", item.ItemGroupId}});
    }
    if (ship.HasBuiltInWeapon())
        AddWeapon(ship.WeaponId, ship.WeaponId, ship.GetBuiltinWeaponLevel(), ship.WeaponSlotsCount);
}

void CampaignSpawnerService::AddWeapon(const std::string& id, const std::string& groupId, int level, int slotIndex) {
    BaseWeaponView* view =
        CreateWeaponView(_services.Get<ConfigReference<WeaponViewConfig>>().Value(), groupId,
                         _shipService.GetShipView()->GetWeaponContainer(), _services.Get<Templates>(), _services);
    if (!view) return;
    const auto& items = _services.Get<ItemStatService>();
    const ItemLevelData& row = items.GetLevelStats(id, level);
    WeaponValues values;
    values.WeaponId = id;
    values.DamageMultiplier = row.GetStat(StatType::WeaponDamagePercentage) / 100;
    values.FireRate = row.GetStat(StatType::WeaponFireRate);
    values.ShotsPerInterval = int(row.GetStat(StatType::WeaponShotAmount));
    values.TargetRadius = float(int(row.GetStat(StatType::WeaponRange)));
    values.MaxEnergy = row.GetStat(StatType::WeaponEnergy);
    values.ActivationSeconds = row.GetStat(StatType::WeaponActivationSeconds);
    values.ExplosionRadius = float(row.GetStat(StatType::WeaponExplosionRadius));
    values.ExplosionDamageMultiplier = row.GetStat(StatType::WeaponExplosionDamage) / 100;
    values.WeaponSpread = float(row.GetStat(StatType::WeaponSpread));
    values.BaseDamage = row.GetStat(StatType::WeaponDamage);
    values.PropertyTags = items.GetItemPropertiesData(id);
    Armed& armed = *_weapons.emplace_back(std::make_unique<Armed>(std::move(values), *view));
    ApplyPlanetToWeapon(armed.weapon);
    view->Init(armed.weapon);
    armed.presenter = std::make_unique<WeaponPresenter>(armed.weapon, *view, armed.perkHandler, slotIndex,
                                                        _presenter->OnEnergyCollected, _presenter->OnWeaponDamage,
                                                        _runEvents.OnRevive, *_weaponSurroundings);
    _subscriptions += _planetEvents.OnCoreDestroyed().Signal().Subscribe([&armed] { armed.presenter->Stop(); });
    armed.presenter->Init(*_ship);
    armed.presenter->Start();
}

void CampaignSpawnerService::ApplyPlanetToWeapon(Weapon& weapon) {
    for (const auto& [property, value] : _planets.GetSelectedPlanetProperties()) {
        const double share = value / 100;
        const bool isMeant = (property == PlanetProperties::WeaponDamagePhysical && weapon.HasPhysicalProperty()) ||
                             (property == PlanetProperties::WeaponDamageEnergy && weapon.HasEnergyProperty()) ||
                             (property == PlanetProperties::WeaponDamageExplosive && weapon.HasExplosiveProperty());
        if (isMeant) weapon.DamageMultiplier.AddBonus(Bonus(share, property));
        if (property == PlanetProperties::EnergyRegeneration) weapon.EnergyMultiplier.AddBonus(Bonus(share, property));
        if (property == PlanetProperties::WeaponFireRate) weapon.FireRate.AddBonus(Bonus(share, property));
    }
}

// ---- the level's end

void CampaignSpawnerService::LateTick() {
    for (const auto& armed : _weapons) armed->presenter->UpdateStats();
    if (_presenter) _presenter->UpdateStats();
}

void CampaignSpawnerService::Dispose() {
    _subscriptions.Dispose();
    _gravity.ClearBodies();
    _camera.UnregisterTarget();
    _shipService.UnregisterShip();
}
