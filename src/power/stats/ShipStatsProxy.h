#pragma once
#include "power/ships/ShipStatService.h"
#include "power/stats/UpgradeStats.h"
#include "ui/feedback/Toasts.h"

class ICommandApplier;
enum class StatType : int;

class IArtifactEvents;
class IArtifactService;
class IArtifactSetEvents;
class IArtifactSetService;
class EquipmentEvents;
class IItemStats;
class UpgradesEvents;

// One honest number for every stat of the ship that flies, summed over all that gives it power.

/// Names travel in the profiles that other players see. Damage, health, defence and the speeds are points; the rest is
/// whole percent, but for the five multipliers from WeaponFireRateMultiplier on, which are fractions.
ENUM(StatGroup, Damage, Health, Defense, LifeSteal, CriticalChance, CriticalDamage, ResourceIncome, CoinsSiphon, Speed,
     MaxSpeed, AntiBounce, DamageBase, DamageMultiplier, HealthBase, HealthMultiplier, DefenseBase, DefenseMultiplier,
     DodgeChance, PilotFightDamageMultiplier, PilotFightDamageReduction, AlienFightDamageMultiplier,
     AlienFightDamageReduction, BossFightDamageMultiplier, BossFightDamageReduction, ArenaFightDamageMultiplier,
     ArenaFightDamageReduction, BlueprintDropChance, BlueprintDuplicationChance, ShipOrbDropChance,
     ShipOrbDuplicationChance, WeaponFireRateMultiplier, WeaponActivationSecondsMultiplier,
     WeaponRechargeRateMultiplier, WeaponDamageBoostMultiplier, ExperienceGainMultiplier,
     GuildBossFightDamageMultiplier, GuildBossFightDamageReduction)

class IShipStatsProxy {
public:
    virtual ~IShipStatsProxy() = default;
    /// Looks again which ship flies and what it carries, and tells if its power has changed.
    virtual void RefreshStats() = 0;
    virtual void RemoveResourceIncomeStatBonus(const std::string& id) = 0;
    /// Adds to what stands under this id, in whole percent. Not saved.
    virtual void AddResourceIncomeStatBonus(const std::string& id, double value) = 0;
    virtual double GetStat(StatGroup group) const = 0;
    /// On a planet of this type: damage, health, defence and speed may be higher there.
    virtual double GetStat(StatGroup group, PlanetType planetType) const = 0;
    virtual double GetPowerLevel() const = 0;
};

/// Damage, health and defence without skill trees and guilds: what the event modes start from.
class IPartialStatsProvider {
public:
    virtual ~IPartialStatsProvider() = default;
    virtual double GetPartialDamage() const = 0;
    virtual double GetPartialHealth() const = 0;
    virtual double GetPartialDefense() const = 0;
};

class StatsProxyEvents {
public:
    /// With the new power level, when it has moved by more than 1.
    Subject<double> OnPowerLevelChanged;
};

/// The highest power levels so far.
class StatsProxyRepository {
public:
    explicit StatsProxyRepository(ICommandApplier& save) : _save(save) {}
    void SetTotalPowerLevel(double powerLevel);
    void SetPartialPowerLevel(double powerLevel);
    double GetPartialPowerLevel() const;
    double GetTotalPowerLevel() const;

private:
    ICommandApplier& _save;
};

struct PowerLevelToastParameters : ToastParameters {
    PowerLevelToastParameters(double last, double current) : LastPowerLevel(last), CurrentPowerLevel(current) {}
    double LastPowerLevel, CurrentPowerLevel;
};

/// The statue that expeditions build. They bind it; without it everything is 0.
class IStatueBonuses {
public:
    virtual ~IStatueBonuses() = default;
    virtual double GetStatBonus(StatType type) const = 0;
    virtual const Stream<>& OnStatueRollDone() const = 0;
};

/// All that gives a ship power, but for the skill tree, which the event modes replace.
struct PowerSources {
    PowerSources(ShipStatService& ships, IEquipmentService& equipment, IItemStats& items, IArtifactService& artifacts,
                 IArtifactSetService& sets, GuildUpgradeStatAggregator& guild, IStatueBonuses* statue)
        : ships(ships),
          equipment(equipment),
          items(items),
          artifacts(artifacts),
          sets(sets),
          guild(guild),
          statue(statue) {}
    ShipStatService& ships;
    IEquipmentService& equipment;
    IItemStats& items;
    IArtifactService& artifacts;
    IArtifactSetService& sets;
    GuildUpgradeStatAggregator& guild;
    IStatueBonuses* statue;
};
/// Where they tell of changes.
struct PowerChanges {
    PowerChanges(UpgradesEvents& upgrades, EquipmentEvents& equipment, ShipStatEvents& ships,
                 IArtifactEvents& artifacts, IArtifactSetEvents& sets, IGuildUpgradeValues* guild,
                 IStatueBonuses* statue)
        : upgrades(upgrades),
          equipment(equipment),
          ships(ships),
          artifacts(artifacts),
          sets(sets),
          guild(guild),
          statue(statue) {}
    UpgradesEvents& upgrades;
    EquipmentEvents& equipment;
    ShipStatEvents& ships;
    IArtifactEvents& artifacts;
    IArtifactSetEvents& sets;
    IGuildUpgradeValues* guild;
    IStatueBonuses* statue;
};

/// What the two proxies share: the sums, and the watch over the power level. Only the equipment's sum is kept between
/// questions; everything else is asked anew.
class ShipStatTotals : public IShipStatsProxy {
public:
    void RefreshStats() override;
    void RemoveResourceIncomeStatBonus(const std::string& id) override { _incomeBonuses.Remove(id); }
    void AddResourceIncomeStatBonus(const std::string& id, double value) override { _incomeBonuses[id] += value; }
    double GetStat(StatGroup group) const override;
    double GetPowerLevel() const override;
    void Dispose() { _subscriptions.Clear(); }
    const ShipData& Ship() const { return *_ship; }

protected:
    /// `isEvent`: no guild, no statue, no coins; gear gives neither critical hits nor income.
    ShipStatTotals(PowerSources& sources, PowerChanges& changes, IUpgradeStatAggregator& upgrades,
                   StatsProxyEvents& events, bool isEvent)
        : _sources(sources), _changes(changes), _upgrades(upgrades), _events(events), _isEvent(isEvent) {}
    void LookAtShip(bool withWeapons);
    /// From now on every change refreshes.
    void Watch();
    virtual const ShipData& GetShipData() const { return _sources.ships.GetSelectedShipData(); }
    virtual void PowerLevelComputed(double) {}
    double CalculatePowerLevel(double damage, double critRate, double critDamage, double defense, double health,
                               double lifeSteal) const;
    struct Component {
        double flat = 0, percent = 0;
        double Total(double bonus = 0) const { return flat * ((percent + bonus) / 100 + 1); }
    };
    Component Damage(bool isPartial = false) const;
    Component Health(bool isPartial = false) const;
    Component Defense(bool isPartial = false) const;
    double Speed() const;
    const BaseShipConfig& Base() const { return _sources.ships.GetBaseShipConfig(); }
    double Global(ShipStatType type) const { return _sources.ships.GetGlobalShipStats().Get(type); }

    PowerSources& _sources;
    PowerChanges& _changes;
    IUpgradeStatAggregator& _upgrades;
    StatsProxyEvents& _events;

private:
    struct Strength;
    Component Sum(const Strength& kind, bool isPartial) const;
    double Gear(StatType type) const { return _equipmentStats.Get(type); }
    double LooseGear(StatType type) const { return _isEvent ? 0 : Gear(type); }
    double Artifacts(StatType type) const;
    double Sets(StatType type) const;
    double Statue(StatType type) const;
    double Guild(UpgradeType type) const { return _isEvent ? 0 : _sources.guild.GetStatBonus(type); }
    double FightBonus(StatType type, std::optional<UpgradeType> guild = {}) const;
    double ResourceIncome() const;
    const bool _isEvent;
    const ShipData* _ship = nullptr;
    OrderedMap<StatType, double> _equipmentStats;
    OrderedMap<std::string, double> _incomeBonuses;
    double _lastPowerLevel = 0;
    Subscriptions _subscriptions;
};

/// The ship that flies in the game's own modes. Features reach it through StatProxyService.
class ShipStatsProxy : public ShipStatTotals, public IPartialStatsProvider {
public:
    ShipStatsProxy(PowerSources& sources, PowerChanges& changes, IUpgradeStatAggregator& upgrades,
                   StatsProxyEvents& events, StatsProxyRepository& repository)
        : ShipStatTotals(sources, changes, upgrades, events, false), _repository(repository) {}
    void Initialize();
    using ShipStatTotals::GetStat;
    double GetStat(StatGroup group, PlanetType planetType) const override;
    double GetPartialDamage() const override { return Damage(true).Total(); }
    double GetPartialHealth() const override { return Health(true).Total(); }
    double GetPartialDefense() const override { return Defense(true).Total(); }
    double GetPartialPowerLevel() const;

protected:
    /// A new one over the same sources.
    ShipStatsProxy(const ShipStatsProxy& like)
        : ShipStatsProxy(like._sources, like._changes, like._upgrades, like._events, like._repository) {}
    void PowerLevelComputed(double powerLevel) override;

private:
    double PlanetBonus(StatGroup group, PlanetType planetType) const;
    StatsProxyRepository& _repository;
};

/// Another of the player's ships as it is at this moment, for those that fly along in group fights. It carries the
/// player's gear, but not his weapons, and neither refreshes nor tells of anything.
class CustomShipStatsProxyDecorator : public ShipStatsProxy {
public:
    CustomShipStatsProxyDecorator(const ShipStatsProxy& player, std::string shipId);
    void RefreshStats() override {}

private:
    const ShipData& GetShipData() const override { return _sources.ships.GetShipData(_shipId); }
    std::string _shipId;
};

/// The ship in the scenes of the survival and void breaker events, which bind it over their own skill trees.
class OverrideShipStatsProxy : public ShipStatTotals {
public:
    static constexpr int Order = -3;
    OverrideShipStatsProxy(PowerSources& sources, PowerChanges& changes, IUpgradeStatAggregator& upgrades,
                           StatsProxyEvents& events)
        : ShipStatTotals(sources, changes, upgrades, events, true) {}
    void Initialize();
    double GetStat(StatGroup group) const override;
    /// No planet is special here.
    double GetStat(StatGroup group, PlanetType) const override { return GetStat(group); }
};

class ItemStatsProxy {
public:
    ItemStatsProxy(ShipStatsProxy& ship, IItemStats& items) : _ship(ship), _items(items) {}
    /// An item's stat at a level; a weapon's percentage comes as points of damage.
    double GetStatValue(std::string_view itemId, int itemLevel, StatType stat) const;

private:
    ShipStatsProxy& _ship;  // also in the events
    IItemStats& _items;
};

/// How every feature reaches the proxies of its own context.
class StatProxyService {
public:
    StatProxyService(IShipStatsProxy& ship, ItemStatsProxy& items) : _ship(ship), _items(items) {}
    void Initialize() { _ship.RefreshStats(); }
    IShipStatsProxy& GetShipStatProxy() const { return _ship; }
    ItemStatsProxy& GetItemStatProxy() const { return _items; }

private:
    IShipStatsProxy& _ship;
    ItemStatsProxy& _items;
};

void InstallStatsProxy(Container& container);
/// For the scenes of the event modes, behind their own upgrades.
void InstallEventStatsProxy(Container& container);
