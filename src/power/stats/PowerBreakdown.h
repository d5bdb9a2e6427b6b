#pragma once
#include "power/stats/ShipStatsProxy.h"

enum class StatType : int;
struct EventParameters;

/// How much of the player's power comes from where, for the reports that a fight sends when it starts. These are
/// figures to compare, not parts of the ship's totals.
ENUM(PowerBreakdownSourceType, Artifacts, Upgrades, EquipmentItems, EquipmentModules, Ship, GuildUpgrades, Expeditions)

class IPowerSourceBreakdownService {
public:
    virtual ~IPowerSourceBreakdownService() = default;
    /// From points of damage, defence and a tenth of health: their mean.
    virtual double GetBaseValue(PowerBreakdownSourceType source) const = 0;
    /// The mean of their percentages.
    virtual double GetMultiplierValue(PowerBreakdownSourceType source) const = 0;
};
class PowerSourceBreakdownService : public IPowerSourceBreakdownService {
public:
    PowerSourceBreakdownService(PowerSources& sources, IUpgradeStatAggregator& upgrades)
        : _sources(sources), _upgrades(upgrades) {}
    double GetBaseValue(PowerBreakdownSourceType source) const override;
    double GetMultiplierValue(PowerBreakdownSourceType source) const override;

private:
    double Value(PowerBreakdownSourceType source, StatType type) const;
    PowerSources& _sources;
    IUpgradeStatAggregator& _upgrades;
};
/// Every fight's report tells the player's power, with the same twelve values.
void AddPower(EventParameters& report, const IPowerSourceBreakdownService& power);

void InstallPowerSourceBreakdown(Container& container);
