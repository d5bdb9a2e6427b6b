#include "engine/core/Sheet.h"
#include "events/weeks/WeekPerks.h"
#include "modes/holdout/Waves.h"

namespace {
struct LevelRow {
    int level = 0;
    double total_experience = 0;
    FIELDS(level, total_experience)
};

/// What a level of perks takes; the same for everybody.
class SurvivalPerkExperienceConfig : public IPerkExperienceConfig {
public:
    SurvivalPerkExperienceConfig() : _levels(LoadRows<LevelRow>("SurvivalMode_Config_PlayerLevel")) {}
    double GetPlanetTotalExperience(int) const override { return _levels.back().total_experience; }
    double GetPerkExperienceRequired(int, int perkNumber) const override {
        const bool isKnown = perkNumber > 0 && size_t(perkNumber) <= _levels.size();
        return isKnown ? _levels[size_t(perkNumber) - 1].total_experience : -1;
    }
    int GetMaxPlanetCap() const override { return int(_levels.size()); }

private:
    std::vector<LevelRow> _levels;
};

/// Whoever dies gives experience. A run that begins further on has some from the start.
class SurvivalPerkExperienceService : public WeekPerkExperience {
public:
    static constexpr int Order = 2;  // after the run has begun
    SurvivalPerkExperienceService(IPerkExperienceConfig& levels, ConfigReference<SurvivalModeBaseConfig>& config,
                                  SurvivalGameplayEvents& fight, ILevelProgressionRepository& run,
                                  IPerksRepository& perks, PerkExperienceEvents& events)
        : WeekPerkExperience(run, perks), _levels(levels), _config(config), _fight(fight), _events(events) {}
    void Initialize();
    void Dispose() { _heard.Clear(); }
    void SetExperienceCollected(double experience) override { Reach(experience); }

private:
    void Begin(int wave);
    void Gather(double experience);
    /// Returns the levels gained.
    int Reach(double experience);
    IPerkExperienceConfig& _levels;
    ConfigReference<SurvivalModeBaseConfig>& _config;
    SurvivalGameplayEvents& _fight;
    PerkExperienceEvents& _events;
    Subscriptions _heard;
};

void SurvivalPerkExperienceService::Initialize() {
    _heard += _fight.OnNewGameStarted.Subscribe([this](int wave) { Begin(wave); });
    _heard += _fight.OnEnemyDied.Signal().Subscribe([this] { Gather(_config->ExperiencePerEnemy); });
    _heard += _fight.OnBossDied.Signal().Subscribe([this] { Gather(_config->ExperiencePerBoss); });
}

/// The first perks are chosen as soon as the field is to be seen.
void SurvivalPerkExperienceService::Begin(int wave) {
    const int perLevel = _config->StartingWavesPerLevel;
    const int levels = GiveFirstLevels(perLevel > 0 ? std::min(_config->StartingMaxLevel, wave / perLevel) : 0);
    if (levels > 0) _run.SetExperienceCollected(_levels.GetPerkExperienceRequired(0, levels));
}

void SurvivalPerkExperienceService::Gather(double experience) {
    if (const int gained = Reach(GetExperienceCollected() + experience)) {
        IncreasePendingLevels(gained);
        _events.PlayerLevelsGained.Raise(gained);
    }
    _events.ExperienceGained.Raise(GetExperienceCollected());
}

int SurvivalPerkExperienceService::Reach(double experience) {
    const int before = GetPlayerLevel();
    int level = before;
    for (;; level++) {
        const double required = _levels.GetPerkExperienceRequired(0, level + 1);
        if (required <= 0 || required > experience) break;
    }
    _run.SetExperienceCollected(experience);
    _run.SetPlayerLevel(level);
    return level - before;
}
}  // namespace

void InstallSurvivalPerks(Container& container) {
    container.Bind<SurvivalPerkExperienceConfig>().As<IPerkExperienceConfig>();
    container.Bind<SurvivalPerkExperienceService>().As<IPerkExperienceService>();
}
