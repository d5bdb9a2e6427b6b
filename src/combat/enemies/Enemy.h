#pragma once
#include "app/config/ConfigReference.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"

ENUM(EnemyType, Spawner, Kamikaze, Melee, Ranged)

struct EnemySpawnData {
    std::string EnemyId;
    double SpawnWeight = 0;  // against the others in its list
    FIELDS(EnemyId, SpawnWeight)
};
/// One kind of enemy or hive, as the table has it: for a ship of damage 10, defence 10 and health 100. Seconds, and
/// units a second.
struct EnemyStats {
    std::string id;
    EnemyType enemytype = EnemyType::Melee;
    double health = 1, defense = 0, atk_damage = 0, damage_multiplier = 1;
    double min_damage = 0;  // share of its damage that no defence stops
    float movement_speed = 0;
    double knockback_force = 0, shoot_cooldown = 0;
    int aim_distance = 0, attack_distance = 0;  // along the way to the ship
    double aim_duration = 0;
    std::vector<EnemySpawnData> spawned_enemy;
    double spawn_cooldown = 0;
    int enemies_per_spawn = 0;
    FIELDS(id, enemytype, health, defense, atk_damage, damage_multiplier, min_damage, movement_speed, knockback_force,
           shoot_cooldown, aim_distance, attack_distance, aim_duration, spawned_enemy, spawn_cooldown,
           enemies_per_spawn)
};
struct EnemyStatsConfig {
    OrderedMap<std::string, EnemyStats> EnemyStatsMap;
    void Load();
};
class EnemyStatsService {
public:
    explicit EnemyStatsService(ConfigReference<EnemyStatsConfig>& config) : _config(config) {}
    /// Throws for an unknown id.
    const EnemyStats& GetEnemyStats(const std::string& enemyId) const;

private:
    ConfigReference<EnemyStatsConfig>& _config;
};

/// Which template an enemy is made from.
struct EnemyVisualConfig {
    struct EnemyVisual {
        std::string Template;
        FIELDS(Template)
    };
    OrderedMap<std::string, EnemyVisual> EnemyVisuals;
    FIELDS(EnemyVisuals)
    /// Throws for an unknown id.
    const std::string& GetTemplate(const std::string& enemyId) const;
};

/// One enemy or hive in play.
class Enemy {
public:
    explicit Enemy(const EnemyStats& stats);

    /// Damage and defence; before the fight.
    void MultiplyStats(double multiplier);
    /// Before anybody watches its health.
    void MultiplyHealth(double multiplier);
    /// What it really took: never more than it had.
    double TakeDamage(double damage);
    bool IsDead() const { return Health.Get() <= 0; }
    double GetHealthRatio() const { return Health.Get() / MaxHealth; }

    const std::string Id;
    const ::EnemyType EnemyType;
    double MaxHealth;
    Observable<double> Health;
    double Damage, Defense;
    const double MinDamageMultiplier;
    double KnockBackForce;
    const std::string_view EnemyTypeString;  // as hits on it are reported
    const double SpawnCooldown;
    const int EnemiesPerSpawn;
    const std::vector<EnemySpawnData>& EnemiesToSpawn;
    const float Speed;
    const double ShootCooldown, AimDuration;
    const int AttackDistance, AimDistance;
    const double DamageMultiplier;
};

/// Table and looks, for a scene with enemies.
void InstallEnemyStats(Container& container);
void InstallVoidBreakerEnemyStats(Container& container);
