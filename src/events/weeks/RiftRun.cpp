#include "combat/perks/Experience.h"
#include "combat/perks/PerksRepository.h"
#include "drilling/run/RunState.h"
#include "events/weeks/Rift.h"
#include "ui/loading/LoadingScreen.h"

namespace {
/// Nothing gives experience in the rift: its perks are chosen before the first stone.
class VoidBreakerPerkExperienceService : public IPerkExperienceService {
public:
    static constexpr int Order = 1;  // after the run has begun
    static constexpr int FirstPerks = 4;
    VoidBreakerPerkExperienceService(ILevelProgressionRepository& run, IPerksRepository& perks,
                                     PerkExperienceEvents& events, ILoadingScreenEvents& loading)
        : _run(run), _perks(perks), _events(events), _loading(loading) {}
    void Initialize();
    void Dispose() { _seen.End(); }

    void AddTotalResourceCount(double) override {}
    void AddBonusPerkSelection(const std::string& sourceId, int amount) override { _bonuses[sourceId] += amount; }
    void RemoveBonusPerkSelection(const std::string& sourceId) override { _bonuses.Remove(sourceId); }
    int GetPlayerLevel() const override { return _run.GetPlayerLevel(); }
    double GetExperienceCollected() const override { return _run.GetExperienceCollected(); }
    void IncreasePendingLevels(int amount) override { _perks.IncreasePendingLevels(amount); }
    int GetPendingLevels() const override { return _perks.GetPendingLevels(); }
    void SetExperienceCollected(double) override {}

private:
    ILevelProgressionRepository& _run;
    IPerksRepository& _perks;
    PerkExperienceEvents& _events;
    ILoadingScreenEvents& _loading;
    OrderedMap<std::string, int> _bonuses;
    Subscription _seen;
};

void VoidBreakerPerkExperienceService::Initialize() {
    if (GetPlayerLevel() > 0) return;
    int levels = FirstPerks;
    for (const auto& [source, amount] : _bonuses) levels += amount;
    _run.SetPlayerLevel(levels);
    IncreasePendingLevels(levels);
    _seen = _loading.OnLoadingAnimationFinished.First().Subscribe(
        [this, levels] { _events.PlayerLevelsGained.Raise(levels); });
}

/// Time spent on the way to the last core: a medal is worth more below a day of it.
class VoidBreakerModeService {
public:
    VoidBreakerModeService(VoidBreakerMedalsService& medals, LevelProgressionEvents& events,
                           ILevelProgressionRepository& run)
        : _medals(medals), _events(events), _run(run) {}
    void Initialize() {
        // a run that is won tells of it before it ends
        _heard += _events.OnPlanetCompleted.Subscribe([this] {
            Count();
            _medals.SetCompleted();
        });
        _heard += _events.OnMatchFinished.Subscribe([this] { Count(); });
    }
    void Dispose() { _heard.Clear(); }

private:
    void Count() { _medals.AddPlaytime(double(_run.GetTimePlayed())); }
    VoidBreakerMedalsService& _medals;
    LevelProgressionEvents& _events;
    ILevelProgressionRepository& _run;
    Subscriptions _heard;
};
}  // namespace

void InstallExperienceTable(Container& container);
void InstallRiftPlanet(Container& container);
void InstallWeekBonuses(Container& container);

/// For both of its scenes.
void InstallRiftScene(Container& container) {
    InstallWeekScene(container, RiftWeek);
    InstallWeekBonuses(container);
    InstallRiftPlanet(container);
}
void InstallRiftRun(Container& container) {
    InstallExperienceTable(container);
    container.Bind<VoidBreakerPerkExperienceService>().As<IPerkExperienceService>();
    container.Bind<VoidBreakerModeService>();
}
