#include "combat/enemies/Enemy.h"

#include "app/sheets/EnemiesConfig.h"

void EnemyStatsConfig::Load() {
    using Sheet = EnemiesConfig_EnemyBase;
    const auto sheet = LoadSheet<Sheet>();
    for (size_t i = 0; i < sheet.id.size(); i++) {
        EnemyStats row;
        row.Id = sheet.id[i];
        row.EnemyType = EnemyType(sheet.enemytype[i]);
        row.Health = sheet.health[i];
        row.Damage = sheet.atk_damage[i];
        row.Defense = sheet.defense[i];
        row.MinDamage = sheet.min_damage[i];
        row.SpawnCooldown = sheet.spawn_cooldown[i];
        for (const auto& [id, weight] : sheet.spawned_enemy[i])
            if (id != "Empty") row.EnemiesToSpawn.push_back({id, weight});
        row.EnemiesPerSpawn = sheet.enemies_per_spawn[i];
        row.Speed = sheet.movement_speed[i];
        row.KnockBackForce = sheet.knockback_force[i];
        row.ShootCooldown = sheet.shoot_cooldown[i];
        row.AimDuration = sheet.aim_duration[i];
        row.AttackDistance = sheet.attack_distance[i];
        row.AimDistance = sheet.aim_distance[i];
        row.DamageMultiplier = sheet.damage_multiplier[i];
        if (EnemyStatsMap.Contains(row.Id))
            throw DataError(Format("{0}: {1} stands there twice", {Sheet::SheetName, row.Id}));
        EnemyStatsMap[row.Id] = std::move(row);
    }
}

const EnemyStats& EnemyStatsService::GetEnemyStats(const std::string& enemyId) const {
    if (const EnemyStats* stats = _config->EnemyStatsMap.Find(enemyId)) return *stats;
    throw DataError("EnemiesConfig_EnemyBase: there is no enemy " + enemyId);
}
const std::string& EnemyVisualConfig::GetTemplate(const std::string& enemyId) const {
    if (const EnemyVisual* visual = EnemyVisuals.Find(enemyId)) return visual->Template;
    throw DataError("EnemyVisualConfig: nothing to show for enemy " + enemyId);
}

Enemy::Enemy(const EnemyStats& stats)
    : Id(stats.Id),
      EnemyType(stats.EnemyType),
      MaxHealth(stats.Health),
      Health(stats.Health),
      Damage(stats.Damage),
      Defense(stats.Defense),
      MinDamageMultiplier(stats.MinDamage),
      KnockBackForce(stats.KnockBackForce),
      EnemyTypeString(NameOf(stats.EnemyType)),
      SpawnCooldown(stats.SpawnCooldown),
      EnemiesPerSpawn(stats.EnemiesPerSpawn),
      EnemiesToSpawn(stats.EnemiesToSpawn),
      Speed(stats.Speed),
      ShootCooldown(stats.ShootCooldown),
      AimDuration(stats.AimDuration),
      AttackDistance(stats.AttackDistance),
      AimDistance(stats.AimDistance),
      DamageMultiplier(stats.DamageMultiplier) {}

void Enemy::MultiplyStats(double multiplier) { Damage *= multiplier, Defense *= multiplier; }
void Enemy::MultiplyHealth(double multiplier) { Health.Set(MaxHealth *= multiplier); }

double Enemy::TakeDamage(double damage) {
    if (IsDead() || !(damage > 0)) return 0;
    const double taken = std::min(damage, Health.Get());
    Health.Set(Health.Get() - taken);
    return taken;
}

namespace {
void Install(Container& container, const char* looks) {
    ConfigAssetHelper::InstallResourceConfig<EnemyVisualConfig>(container, looks);
    ConfigAssetHelper::InstallConfig<EnemyStatsConfig>(container);
    container.Bind<EnemyStatsService>();
}
}  // namespace
void InstallEnemyStats(Container& container) { Install(container, "EnemyVisualConfig"); }
void InstallVoidBreakerEnemyStats(Container& container) { Install(container, "VoidBreakerEnemyVisualConfig"); }
