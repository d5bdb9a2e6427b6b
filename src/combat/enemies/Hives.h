#pragma once
#include "combat/enemies/EnemyView.h"

/// Sits where it is and sends out enemies, as long as the mode has room for them.
class Hive : public EnemyView {
public:
    void Pause(bool pause) override { _isPaused = pause; }
    void Die() override;
    void OnUpdate() override;

protected:
    /// One enemy is due.
    virtual void Release() = 0;
    /// By weight, from its row of the table.
    const std::string& GetEnemyToSpawn();
    bool _isPaused = false;

private:
    double _timeUntilNextSpawn = 0;
};

/// Enemies crawl out beside it.
class EnemySpawner : public Hive {
public:
    Vec2 spawnPoint{-2.4f, 0};  // where it does not lie in the stones
    FIELDS(spawnPoint)
    void Die() override;

protected:
    void Release() override;
};

/// Its enemies break out of the ground around the core, and a mark warns of each.
class EnemyCoreSpawner : public Hive {
public:
    double minSpawnRadius = 2, maxSpawnRadius = 4;
    double telegraphSpawnDuration = 3;  // seconds
    std::string telegraph = "SpawnWarning";
    FIELDS(minSpawnRadius, maxSpawnRadius, telegraphSpawnDuration, telegraph)
    void Die() override;
    void OnUpdate() override;

protected:
    void Release() override;

private:
    struct Warning {
        Vec2 place;
        double elapsed;
        Ref<Object> mark;
    };
    std::vector<Warning> _warnings;
};
void RegisterHives();
