/*
 * Holds the base values of enemies in one wide table by column, a row for an id. Fighting, aiming
 * and spawning values share the row.
 */
#pragma once
#include "app/sheets/Cells.h"

struct EnemiesConfig_EnemyBase {
    std::vector<std::string> id;
    std::vector<int> enemytype;
    std::vector<double> health, defense, atk_damage, damage_multiplier, min_damage;
    /* Single precision, while the damage and time columns around it are double. */
    std::vector<float> movement_speed;
    std::vector<double> knockback_force, shoot_cooldown;
    std::vector<int> aim_distance, attack_distance;
    std::vector<double> aim_duration;
    /* A list of names with numbers, so one enemy can spawn several kinds. */
    std::vector<StringDoubleList> spawned_enemy;
    std::vector<double> spawn_cooldown;
    std::vector<int> enemies_per_spawn;
    SHEET(EnemiesConfig_EnemyBase, id, enemytype, health, defense, atk_damage, damage_multiplier, min_damage,
          movement_speed, knockback_force, shoot_cooldown, aim_distance, attack_distance, aim_duration, spawned_enemy,
          spawn_cooldown, enemies_per_spawn)
};
