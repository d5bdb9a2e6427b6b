#pragma once
#include "app/sheets/Cells.h"

// Columns that several balance tables have in common. One line makes a table of them:
//
//     SHEET_OF(UpgradeColumns, UpgradesConfig_AttackUpgrades)

#define SHEET_OF(Columns, Sheet)                         \
    struct Sheet : Columns {                             \
        static constexpr const char* SheetName = #Sheet; \
    };

/// Rewards by place.
struct LeaderboardRewardColumns {
    std::vector<int> rotation_id, interval_min, interval_max;
    std::vector<StringStringDoubleList> reward;
    std::vector<std::string> style_tag;
    FIELDS(rotation_id, interval_min, interval_max, reward, style_tag)
};

/// Offers that stand in numbered slots.
struct SlotOfferColumns {
    std::vector<int> rotation_id, offerslot;
    std::vector<std::string> offerid;
    std::vector<StringStringDoubleList> rewards;
    std::vector<int> value_percent;
    FIELDS(rotation_id, offerslot, offerid, rewards, value_percent)
};

/// Offers that a planet brings.
struct PlanetOfferColumns {
    std::vector<std::string> offer_id;
    std::vector<StringStringDoubleList> content_reward;
    std::vector<int64_t> duration_time;
    std::vector<int> planet_id, slot_id, value_percent;
    FIELDS(offer_id, content_reward, duration_time, planet_id, slot_id, value_percent)
};

/// A core for each level of a planet.
struct CoreColumns {
    std::vector<int> planet_id, level_id;
    std::vector<double> core_health, core_defense;
    std::vector<int> core_size, core_blueprint_percentage, core_blueprint_max_amount, core_shiporbs_percentage,
        core_shiporbs_max_amount;
    std::vector<std::string> core_ability;
    std::vector<double> core_damage, core_weapon_resistance;
    FIELDS(planet_id, level_id, core_health, core_defense, core_size, core_blueprint_percentage,
           core_blueprint_max_amount, core_shiporbs_percentage, core_shiporbs_max_amount, core_ability, core_damage,
           core_weapon_resistance)
};

/// Who defends a level.
struct PlanetEnemyColumns {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> enemies;
    std::vector<int> max_enemies;
    std::vector<double> multiplier;
    FIELDS(planet_id, level_id, enemies, max_enemies, multiplier)
};

/// The rings of a planet.
struct PlanetRingColumns {
    std::vector<int> planet_id;
    std::vector<std::string> resource_type;
    std::vector<int> layer_resource_amount;
    std::vector<float> layer_radius, layer_alpha;
    FIELDS(planet_id, resource_type, layer_resource_amount, layer_radius, layer_alpha)
};

/// Stones of each level.
struct StoneColumns {
    std::vector<int> planet_id, level_id;
    std::vector<double> resource_health, resource_amount, resource_mindamage;
    FIELDS(planet_id, level_id, resource_health, resource_amount, resource_mindamage)
};

/// What is special about a planet.
struct PlanetPropertyColumns {
    std::vector<int> planet_id;
    std::vector<std::string> type;
    std::vector<StringDoubleList> properties;
    FIELDS(planet_id, type, properties)
};

/// What reaching a level brings.
struct PlanetRewardColumns {
    std::vector<int> planet_id, level_id;
    std::vector<StringStringDoubleList> rewards;
    FIELDS(planet_id, level_id, rewards)
};

/// The steps of an event's reward lanes.
struct RewardLaneColumns {
    std::vector<std::string> id;
    std::vector<int> rotation_id;
    std::vector<double> cost;
    std::vector<StringStringDoubleList> normal_reward, premium_reward, premium_plusl_reward;
    FIELDS(id, rotation_id, cost, normal_reward, premium_reward, premium_plusl_reward)
};

/// What the numbers of a price stand for.
struct UpgradeCurrencyColumns {
    std::vector<int> cost_type;
    std::vector<std::string> resource_name;
    FIELDS(cost_type, resource_name)
};

/// The upgrade before each one, in the trees of events.
struct EventUpgradeUnlockColumns {
    std::vector<std::string> upgrade_id, prev_upgrade_id;
    std::vector<int> prev_upgradelvl_totease, prev_upgradelvl_toactive;
    std::vector<bool> should_scale;
    FIELDS(upgrade_id, prev_upgrade_id, prev_upgradelvl_totease, prev_upgradelvl_toactive, should_scale)
};

/// Levels at which an upgrade gains a star.
struct UpgradeThresholdColumns {
    std::vector<std::string> upgrade_key;
    std::vector<int> threshold_1, threshold_2, threshold_3;
    FIELDS(upgrade_key, threshold_1, threshold_2, threshold_3)
};

/// Levels of upgrades: what each is worth, and its price in up to three currencies.
struct UpgradeColumns {
    std::vector<std::string> id;
    std::vector<int> level;
    std::vector<double> effectvalue;
    std::vector<int> costtype_1;
    std::vector<double> costamount_1;
    std::vector<int> costtype_2;
    std::vector<double> costamount_2;
    std::vector<int> costtype_3;
    std::vector<double> costamount_3;
    FIELDS(id, level, effectvalue, costtype_1, costamount_1, costtype_2, costamount_2, costtype_3, costamount_3)
};
