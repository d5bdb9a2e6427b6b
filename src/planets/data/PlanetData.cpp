#include "planets/data/PlanetData.h"

#include "app/sheets/PlanetsConfig.h"
#include "engine/core/Json.h"
#include "ui/texts/Localization.h"

void PlanetLevelHealthData::AddHealth(int level, ResourceHealthData health) {
    if (level < 0) throw DataError("a level below 0");
    if (size_t(level) >= _levels.size()) _levels.resize(size_t(level) + 1);
    _levels[size_t(level)].push_back(health);
}
const std::vector<ResourceHealthData>& PlanetLevelHealthData::GetPlanetLevelHealth(int level) const {
    return _levels.at(size_t(std::min(level, GetMaxLevel())));
}

namespace {
template <class Rings, class Cores, class Health, class Enemies, class Properties>
PlanetMap Load() {
    PlanetMap planets;
    const auto rings = LoadSheet<Rings>();
    for (size_t i = 0; i < rings.planet_id.size(); i++)
        planets[rings.planet_id[i]].LayersData.push_back(
            {Parse<ResourceType>(rings.resource_type[i]).value_or(ResourceType{}), rings.layer_resource_amount[i],
             rings.layer_radius[i], rings.layer_alpha[i]});
    const auto cores = LoadSheet<Cores>();
    for (size_t i = 0; i < cores.planet_id.size(); i++) {
        const int id = cores.planet_id[i];
        planets[id].CoreData.push_back(
            {id, double(cores.core_size[i]), cores.core_health[i], cores.core_defense[i],
             double(cores.core_blueprint_percentage[i]), float(cores.core_blueprint_max_amount[i]),
             double(cores.core_shiporbs_percentage[i]), float(cores.core_shiporbs_max_amount[i]), cores.core_ability[i],
             cores.core_damage[i], cores.core_weapon_resistance[i]});
    }
    const auto health = LoadSheet<Health>();
    for (size_t i = 0; i < health.planet_id.size(); i++)
        planets[health.planet_id[i]].LevelHealthData.AddHealth(
            health.level_id[i], {health.resource_health[i], health.resource_amount[i], health.resource_mindamage[i]});

    // behind the last planet stands one that can never be played: the menu shows that more will come
    int last = -1;
    for (const auto& planet : planets) last = std::max(last, planet.first);
    planets[last + 1].UnlockOnPreviousNextPlanetLevel = 99;

    const auto enemies = LoadSheet<Enemies>();
    for (size_t i = 0; i < enemies.planet_id.size(); i++) {
        PlanetEnemiesData data{{}, enemies.max_enemies[i], enemies.multiplier[i]};
        for (const auto& row : enemies.enemies[i])
            data.Enemies.push_back({row.stringValue2, row.stringValue1, std::trunc(row.doubleValue)});
        auto& levels = planets[enemies.planet_id[i]].EnemiesData;
        if (levels.Contains(enemies.level_id[i]))
            throw DataError(Format("{0}: planet {1} has level {2} twice",
                                   {Enemies::SheetName, enemies.planet_id[i], enemies.level_id[i]}));
        levels[enemies.level_id[i]] = std::move(data);
    }
    const auto properties = LoadSheet<Properties>();
    for (size_t i = 0; i < properties.planet_id.size(); i++) {
        PlanetData& planet = planets[properties.planet_id[i]];
        planet.Type = Named<PlanetType>(properties.type[i], Properties::SheetName);
        for (const auto& pair : properties.properties[i]) {
            const auto property = Named<PlanetProperties>(pair.stringValue, Properties::SheetName);
            if (planet.PropertiesData.Contains(property))
                throw DataError(Format("{0}: planet {1} has {2} twice",
                                       {Properties::SheetName, properties.planet_id[i], pair.stringValue}));
            planet.PropertiesData[property] = pair.doubleValue;
        }
    }
    return planets;
}

template <class Sheet>
OrderedMap<int, std::vector<PlanetRewardsData>> LoadRewards() {
    OrderedMap<int, std::vector<PlanetRewardsData>> lines;
    const auto sheet = LoadSheet<Sheet>();
    for (size_t i = 0; i < sheet.planet_id.size(); i++) {
        PlanetRewardsData data{sheet.planet_id[i], sheet.level_id[i], {}};
        for (const auto& row : sheet.rewards[i])
            data.Rewards.emplace_back(std::string_view(row.stringValue1), row.stringValue2, row.doubleValue);
        lines[data.PlanetId].push_back(std::move(data));
    }
    return lines;
}
}  // namespace

PlanetMap PlanetConfigurationAsset::LoadPlanetData() const {
    return Load<PlanetsConfig_PlanetGeneration, PlanetsConfig_CoreGeneration, PlanetsConfig_PlanetLevelHealth,
                PlanetsConfig_EnemyGeneration, PlanetsConfig_PlanetProperties>();
}
PlanetMap PlanetConfigurationAsset::LoadHardPlanetData() const {
    return Load<HardPlanetsConfig_PlanetGeneration, HardPlanetsConfig_CoreGeneration,
                HardPlanetsConfig_PlanetLevelHealth, HardPlanetsConfig_EnemyGeneration,
                HardPlanetsConfig_PlanetProperties>();
}
OrderedMap<int, std::vector<PlanetRewardsData>> PlanetConfigurationAsset::GetPlanetMilestoneRewardData() const {
    return LoadRewards<PlanetsConfig_PlanetRewards>();
}
OrderedMap<int, std::vector<PlanetRewardsData>> PlanetConfigurationAsset::GetHardPlanetMilestoneRewardData() const {
    return LoadRewards<HardPlanetsConfig_PlanetRewards>();
}

std::string PlanetViewData::GetPlanetName() const { return VendrelLocalization::Get(PlanetName); }
std::string PlanetViewData::GetUnlockDescription() const { return VendrelLocalization::Get(UnlockDescription); }
std::string PlanetTypeViewData::GetPlanetTypeName() const { return VendrelLocalization::Get(PlanetTypeName); }
std::string PlanetPropertyViewData::GetDescription() const { return VendrelLocalization::Get(PropertyDescription); }

namespace {
template <class Map, class K>
const auto& Known(const Map& map, const K& key, const std::string& name) {
    if (const auto* found = map.Find(key)) return *found;
    throw std::out_of_range("PlanetViewConfig lacks " + name);
}
}  // namespace
const PlanetViewData& PlanetViewConfig::GetPlanetData(int planetId) const {
    const std::string id = std::to_string(planetId);
    return Known(PlanetViews, id, "planet " + id);
}
const PlanetPropertyViewData& PlanetViewConfig::GetPlanetPropertyData(PlanetProperties property) const {
    return Known(PlanetPropertyViews, property, std::string(NameOf(property)));
}
const PlanetTypeViewData& PlanetViewConfig::GetPlanetTypeData(PlanetType type) const {
    return Known(PlanetTypeViews, type, std::string(NameOf(type)));
}
