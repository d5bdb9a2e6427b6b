#pragma once
#include "app/sheets/Cells.h"

struct HardPlanetsConfig_CoreGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<double> core_health, core_defense;
    std::vector<int> core_size, core_blueprint_percentage, core_blueprint_max_amount, core_shiporbs_percentage,
        core_shiporbs_max_amount;
    std::vector<std::string> core_ability;
    std::vector<double> core_damage, core_weapon_resistance;
    SHEET(HardPlanetsConfig_CoreGeneration, planet_id, level_id, core_health, core_defense, core_size,
          core_blueprint_percentage, core_blueprint_max_amount, core_shiporbs_percentage, core_shiporbs_max_amount,
          core_ability, core_damage, core_weapon_resistance)
};

struct HardPlanetsConfig_EnemyGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> enemies;
    std::vector<int> max_enemies;
    std::vector<double> multiplier;
    SHEET(HardPlanetsConfig_EnemyGeneration, planet_id, level_id, enemies, max_enemies, multiplier)
};

struct HardPlanetsConfig_PlanetGeneration {
    std::vector<int> planet_id;
    std::vector<std::string> resource_type;
    std::vector<int> layer_resource_amount;
    std::vector<float> layer_radius, layer_alpha;
    SHEET(HardPlanetsConfig_PlanetGeneration, planet_id, resource_type, layer_resource_amount, layer_radius,
          layer_alpha)
};

struct HardPlanetsConfig_PlanetLevelHealth {
    std::vector<int> planet_id, level_id;
    std::vector<double> resource_health, resource_amount, resource_mindamage;
    SHEET(HardPlanetsConfig_PlanetLevelHealth, planet_id, level_id, resource_health, resource_amount,
          resource_mindamage)
};

struct HardPlanetsConfig_PlanetProperties {
    std::vector<int> planet_id;
    std::vector<std::string> type;
    std::vector<StringDoubleList> properties;
    SHEET(HardPlanetsConfig_PlanetProperties, planet_id, type, properties)
};

struct HardPlanetsConfig_PlanetRewards {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> rewards;
    SHEET(HardPlanetsConfig_PlanetRewards, planet_id, level_id, rewards)
};

struct PlanetsConfig_CoreGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<double> core_health, core_defense;
    std::vector<int> core_size, core_blueprint_percentage, core_blueprint_max_amount, core_shiporbs_percentage,
        core_shiporbs_max_amount;
    std::vector<std::string> core_ability;
    std::vector<double> core_damage, core_weapon_resistance;
    SHEET(PlanetsConfig_CoreGeneration, planet_id, level_id, core_health, core_defense, core_size,
          core_blueprint_percentage, core_blueprint_max_amount, core_shiporbs_percentage, core_shiporbs_max_amount,
          core_ability, core_damage, core_weapon_resistance)
};

struct PlanetsConfig_EnemyGeneration {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> enemies;
    std::vector<int> max_enemies;
    std::vector<double> multiplier;
    SHEET(PlanetsConfig_EnemyGeneration, planet_id, level_id, enemies, max_enemies, multiplier)
};

struct PlanetsConfig_PlanetGeneration {
    std::vector<int> planet_id;
    std::vector<std::string> resource_type;
    std::vector<int> layer_resource_amount;
    std::vector<float> layer_radius, layer_alpha;
    SHEET(PlanetsConfig_PlanetGeneration, planet_id, resource_type, layer_resource_amount, layer_radius, layer_alpha)
};

struct PlanetsConfig_PlanetLevelHealth {
    std::vector<int> planet_id, level_id;
    std::vector<double> resource_health, resource_amount, resource_mindamage;
    SHEET(PlanetsConfig_PlanetLevelHealth, planet_id, level_id, resource_health, resource_amount, resource_mindamage)
};

struct PlanetsConfig_PlanetProperties {
    std::vector<int> planet_id;
    std::vector<std::string> type;
    std::vector<StringDoubleList> properties;
    SHEET(PlanetsConfig_PlanetProperties, planet_id, type, properties)
};

struct PlanetsConfig_PlanetRewards {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> rewards;
    SHEET(PlanetsConfig_PlanetRewards, planet_id, level_id, rewards)
};
