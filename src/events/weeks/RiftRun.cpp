#include "events/weeks/Rift.h"
#include "events/weeks/WeekPerks.h"
#include "ui/loading/LoadingScreen.h"

namespace {
/// Nothing gives experience in the rift: its perks are chosen before the first stone.
class VoidBreakerPerkExperienceService : public WeekPerkExperience {
public:
    static constexpr int Order = 1;  // after the run has begun
    static constexpr int FirstPerks = 4;
    VoidBreakerPerkExperienceService(ILevelProgressionRepository& run, IPerksRepository& perks,
                                     PerkExperienceEvents& events, ILoadingScreenEvents& loading)
        : WeekPerkExperience(run, perks), _events(events), _loading(loading) {}
    void Initialize();
    void Dispose() { _seen.End(); }

private:
    PerkExperienceEvents& _events;
    ILoadingScreenEvents& _loading;
    Subscription _seen;
};

void VoidBreakerPerkExperienceService::Initialize() {
    if (GetPlayerLevel() > 0) return;
    const int levels = GiveFirstLevels(FirstPerks);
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
