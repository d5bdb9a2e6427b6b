#include "power/ships/ShipData.h"

#include "app/sheets/ShipsConfig.h"

double ShipData::ValueOf(const std::vector<ShipStat>& stats, ShipStatType type) {
    for (const ShipStat& stat : stats)
        if (stat.Type == type) return stat.Value;
    return 0;
}

const ShipUpgrade& ShipData::GetUpgradeData(int level) const {
    const auto& levels = *_levels;
    if (level >= 0 && size_t(level) < levels.size() && levels[size_t(level)].Level == level)
        return levels[size_t(level)];
    for (const ShipUpgrade& upgrade : levels)  // the table may list them in any order
        if (upgrade.Level == level) return upgrade;
    throw std::out_of_range(Format("{0} has no level {1}", {ShipId, level}));
}

ShipData ShipData::Clone() const {
    ShipData copy = *this;
    copy.LoadSavedData(0, false);
    return copy;
}

void ShipData::SetLevels(std::vector<ShipUpgrade> levels) {
    std::vector<bool> present(levels.size());
    for (const ShipUpgrade& upgrade : levels) {
        if (upgrade.Level < 0 || size_t(upgrade.Level) >= levels.size() || present[size_t(upgrade.Level)])
            throw DataError(Format("ShipsConfig_ShipsUpgrades: the levels of {0} have a gap or a double at {1}",
                                   {ShipId, upgrade.Level}));
        present[size_t(upgrade.Level)] = true;
    }
    if (levels.empty()) throw DataError("ShipsConfig_ShipsUpgrades has no level of " + ShipId);
    _maxLevel = int(levels.size()) - 1;
    _levels = std::make_shared<std::vector<ShipUpgrade>>(std::move(levels));
}

namespace {
std::vector<ShipStat> ReadStats(const StringDoubleList& cell, std::string_view sheet) {
    std::vector<ShipStat> stats;
    for (const auto& [name, value] : cell)
        if (name != "Empty") stats.push_back({Named<ShipStatType>(name, sheet), value});
    return stats;
}
}  // namespace

StatConfigurationAsset::StatConfigurationAsset() {
    OrderedMap<std::string, std::vector<ShipUpgrade>> levels;
    const auto upgrades = LoadSheet<ShipsConfig_ShipsUpgrades>();
    constexpr std::string_view sheet = ShipsConfig_ShipsUpgrades::SheetName;
    for (size_t i = 0; i < upgrades.ship_id.size(); i++)
        levels[upgrades.ship_id[i]].push_back(
            {upgrades.level[i],
             upgrades.milestone[i],
             ReadStats(upgrades.stats[i], sheet),
             ReadStats(upgrades.ship_special_stats[i], sheet),
             {PairsOf<std::string>(upgrades.price[i], sheet, [](const std::string& currency) { return currency; })},
             upgrades.weapon_level[i]});

    const auto ships = LoadSheet<ShipsConfig_ShipsData>();
    for (size_t i = 0; i < ships.ship_id.size(); i++) {
        for (const ShipData& other : _ships)
            if (other.ShipId == ships.ship_id[i])
                throw DataError("ShipsConfig_ShipsData: " + other.ShipId + " stands twice");
        ShipData& ship = _ships.emplace_back();
        ship.ShipId = ships.ship_id[i];
        ship.Rarity = ships.rarity[i];
        ship.WeaponSlotsCount = ships.weapon_slot_count[i];
        ship.WeaponId = ships.weapon_id[i];
        ship.ItemId = ships.item_id[i];
        ship.ShipPreferredPlanetType =
            Named<PlanetType>(ships.preffered_planet_type[i], ShipsConfig_ShipsData::SheetName);
        ship.PassiveShipStats = ReadStats(ships.passive_stats[i], ShipsConfig_ShipsData::SheetName);
        ship.SetLevels(std::move(levels[ship.ShipId]));
    }
}

const ShipUnlockData& ShipUnlockConfig::GetShipUnlockData(std::string_view shipId) const {
    if (const ShipUnlockData* data = Ships.Find(shipId)) return *data;
    throw std::out_of_range("ShipUnlockConfig lacks " + std::string(shipId));
}
