#pragma once
#include "combat/enemies/EnemyView.h"
#include "combat/enemies/Pathfinding.h"
#include "modes/holdout/Waves.h"

class PoolObject;

/// Turns waves into enemies: first a mark where each will appear, then the enemy. All of them fly straight at the ship,
/// and whoever falls behind comes out of the dark ahead of it.
class SurvivalEnemiesController : public IEnemiesController, public IPathfinding {
public:
    static constexpr size_t MostAlive = 100;  // hives wait above that
    explicit SurvivalEnemiesController(Container& services) : _services(services) {}
    void Initialize();
    void Tick();
    void Dispose();

    void DespawnEnemy(EnemyView& enemy) override;
    bool CanSpawnMoreUnits() override { return _alive.size() < MostAlive; }
    void SpawnEnemy(const std::string& id, Vec2 position) override;
    size_t CountAlive() const { return _alive.size(); }
    size_t CountMarks() const;
    /// The last one that came and still lives.
    BossView* GetBoss() const;
    /// For tests of the worst: these too, at once.
    void Add(const std::vector<std::string>& ids);
    void KillAll();

    Path GetPath(Vec2 from) override;
    double GetDistanceToShip(Vec2 from, const Path& path) override;
    bool IsInBlockedTile(Vec2) override { return false; }
    Vec2 GetRandomNeighbourCellPosition(Vec2 place) override { return place; }

private:
    /// One of a wave, on its way.
    struct Arrival {
        std::string id;
        double at = 0;  // seconds of its wave
        Vec2 place = {};
        PoolObject* mark = nullptr;
    };
    struct Leviathan {
        Ref<BossView> view;
        Subscription died;
    };
    void Begin(int wave);
    void Announce(Arrival& arrival);
    void SpawnBoss(const std::string& id, Vec2 position);
    void EndBoss(BossView& boss);
    void HoldStill(bool isHeld);
    void FetchStragglers();
    Vec2 ShipPosition() const;

    Container& _services;
    std::unique_ptr<EnemySurroundings> _around;
    SurvivalGameplayEvents* _events = nullptr;
    const WavesConfiguration* _table = nullptr;
    SurvivalModeBaseConfig _config;
    int _wave = 0;
    double _elapsed = 0, _strength = 1;
    bool _isHeld = false;  // while the ship is lost
    std::vector<Arrival> _arrivals;
    std::vector<Ref<EnemyView>> _alive;
    std::vector<Leviathan> _bosses;
    Subscriptions _heard;
};
