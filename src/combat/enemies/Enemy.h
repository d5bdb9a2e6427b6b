#pragma once
#include "app/config/ConfigLoader.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"

ENUM(EnemyType, Spawner, Kamikaze, Melee, Ranged)

struct EnemySpawnData {
    std::string EnemyId;
    double SpawnWeight = 0;  // against the others in its list
};
/// One kind of enemy or hive, as the table has it: for a ship of damage 10, defence 10 and health 100. Seconds, and
/// units a second.
struct EnemyStats {
    std::string Id;
    ::EnemyType EnemyType = ::EnemyType::Melee;
    double Health = 1, Damage = 0, Defense = 0;
    double MinDamage = 0;  // share of its damage that no defence stops
    double SpawnCooldown = 0;
    std::vector<EnemySpawnData> EnemiesToSpawn;
    int EnemiesPerSpawn = 0;
    float Speed = 0;
    double KnockBackForce = 0, ShootCooldown = 0, AimDuration = 0;
    int AttackDistance = 0, AimDistance = 0;  // along the way to the ship
    double DamageMultiplier = 1;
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
