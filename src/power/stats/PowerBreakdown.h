#pragma once
#include "power/stats/ShipStatsProxy.h"

enum class StatType : int;
struct EventParameters;

/// How much of the player's power comes from where, for the reports that a fight sends when it starts. These are
/// figures to compare, not parts of the ship's totals.
ENUM(PowerBreakdownSourceType, Artifacts, Upgrades, EquipmentItems, EquipmentModules, Ship, GuildUpgrades, Expeditions)

class PowerSourceBreakdownService {
public:
    PowerSourceBreakdownService(PowerSources& sources, IUpgradeStatAggregator& upgrades)
        : _sources(sources), _upgrades(upgrades) {}
    /// From points of damage, defence and a tenth of health: their mean.
    double GetBaseValue(PowerBreakdownSourceType source) const;
    /// The mean of their percentages.
    double GetMultiplierValue(PowerBreakdownSourceType source) const;

private:
    double Value(PowerBreakdownSourceType source, StatType type) const;
    PowerSources& _sources;
    IUpgradeStatAggregator& _upgrades;
};
/// Every fight's report tells the player's power, with the same twelve values.
void AddPower(EventParameters& report, const PowerSourceBreakdownService& power);

void InstallPowerSourceBreakdown(Container& container);
