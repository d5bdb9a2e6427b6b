#include "drilling/run/RunState.h"

#include "combat/perks/PerksRepository.h"
#include "combat/perks/Rerolls.h"
#include "combat/revives/Revives.h"

namespace {
class InMemoryLevelProgressionRepository : public ILevelProgressionRepository {
public:
    void SetCurrentPlanetLevel(int level) override { _run.currentPlanetLevel = level; }
    int GetCurrentPlanetLevel() const override { return _run.currentPlanetLevel; }
    void SetHeadStartLevelOffset(int level) override { _headStartLevel = level; }
    int GetHeadStartLevelOffset() const override { return _headStartLevel; }
    void AddLevelResourceCount(const std::string& type, double amount) override { _run.resources[type] += amount; }
    const Counters& GetLevelResourceCounters() const override { return _run.resources; }
    void SetLevelResourceCounters(Counters counters) override { _run.resources = std::move(counters); }
    void ResetAll() override { _run = {}; }
    void SetUnderWay(bool isUnderWay) override { _run.isUnderWay = isUnderWay; }
    bool IsUnderWay() const override { return _run.isUnderWay; }
    void SetLastLevelShipHealthRatio(double healthRatio) override { _run.shipHealthRatio = healthRatio; }
    double GetLastLevelShipHealthRatio() const override { return _run.shipHealthRatio; }
    void SetInitialHighestLevel(int level) override { _run.initialHighestLevel = level; }
    int GetInitialHighestLevel() const override { return _run.initialHighestLevel; }
    void SetInitialUnlockedNextPlanet(bool unlocked) override { _run.initialUnlockedNextPlanet = unlocked; }
    bool GetInitialUnlockedNextPlanet() const override { return _run.initialUnlockedNextPlanet; }
    void SetExperienceCollected(double experience) override { _run.experienceCollected = experience; }
    double GetExperienceCollected() const override { return _run.experienceCollected; }
    void SetPlayerLevel(int level) override { _run.playerLevel = level; }
    int GetPlayerLevel() const override { return _run.playerLevel; }
    void SetStartLevel(int level) override { _run.startLevel = level; }
    int GetStartLevel() const override { return _run.startLevel; }
    void SetTimePlayed(float timePlayed) override { _run.timePlayed = timePlayed; }
    float GetTimePlayed() const override { return _run.timePlayed; }

private:
    struct Run {
        Counters resources;
        int currentPlanetLevel = 0, initialHighestLevel = 0, startLevel = 0, playerLevel = 0;
        double experienceCollected = 0, shipHealthRatio = 0;
        bool initialUnlockedNextPlanet = false, isUnderWay = false;
        float timePlayed = 0;
    } _run;
    int _headStartLevel = 0;
};

class InMemoryLevelProgressionReviveRepository : public IReviveRepository {
public:
    void SetReviveUsed(int amount) override { _revivesUsed = amount; }
    int GetReviveUsed() const override { return _revivesUsed; }

private:
    int _revivesUsed = 0;
};
}  // namespace

void InstallRunState(Container& container) {
    container.Bind<InMemoryLevelProgressionRepository>().As<ILevelProgressionRepository>();
    container.Bind<InMemoryLevelProgressionReviveRepository>().As<IReviveRepository>();
    container.Bind<IPerksRepository>();
    container.Bind<GameplayPerkRerollService>();
}
