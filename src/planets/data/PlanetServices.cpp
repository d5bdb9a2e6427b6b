#include "planets/data/PlanetServices.h"

#include "economy/conditions/FeatureUnlock.h"
#include "engine/scene/Templates.h"
#include "persistence/records/Planets.h"
#include "persistence/SaveCommands.h"
#include "planets/data/VoidBreakerProgress.h"

// ---- progress

namespace {
/// A change of one mode's progress.
template <class F>
struct ModeCommand : BatchCommand {
    ModeCommand(bool isHard, F change) : IsHard(isHard), Change(std::move(change)) {}
    void Execute(Save& save) override {
        auto& planets = save.Change<PlanetsSave>();
        Change(IsHard ? planets.HardMode : static_cast<PlanetModeSave&>(planets));
    }
    bool IsHard;
    F Change;
};
/// A change of what both modes share.
template <class F>
struct SharedCommand : BatchCommand {
    explicit SharedCommand(F change) : Change(std::move(change)) {}
    void Execute(Save& save) override { Change(save.Change<PlanetsSave>()); }
    F Change;
};
}  // namespace

SaveDictionary<std::string, double> ToSaved(const OrderedMap<std::string, double>& map) {
    SaveDictionary<std::string, double> saved;
    for (const auto& [key, value] : map) saved[key] = value;
    return saved;
}
OrderedMap<std::string, double> FromSaved(const std::optional<SaveDictionary<std::string, double>>& saved) {
    OrderedMap<std::string, double> map;
    if (saved)
        for (const auto& [key, value] : *saved) map[key] = value;
    return map;
}

const PlanetModeSave& PlanetRepositoryAbstract::Own() const {
    const auto& planets = _save.Save().Get<PlanetsSave>();
    return _isHard ? planets.HardMode : planets;
}
#define CHANGE(...) _save.Apply(ModeCommand(_isHard, [=](PlanetModeSave& save) { __VA_ARGS__; }))
#define CHANGE_SHARED(...) _save.Apply(SharedCommand([=](PlanetsSave& save) { __VA_ARGS__; }))

void PlanetRepositoryAbstract::SetMaxLevelReached(int planetId, int level) { CHANGE(save.Level[planetId] = level); }
int PlanetRepositoryAbstract::GetMaxLevelReached(int planetId) const { return Own().Level.GetValueOrDefault(planetId); }
int PlanetRepositoryAbstract::GetSelectedPlanetId() const { return Own().SelectedPlanetId; }
void PlanetRepositoryAbstract::SetSelectedPlanetId(int planetId) { CHANGE(save.SelectedPlanetId = planetId); }
void PlanetRepositoryAbstract::SetLastUnlockedPlanet(int planetId) { CHANGE(save.LastUnlockedPlanetId = planetId); }
int PlanetRepositoryAbstract::GetLastUnlockedPlanet() const { return Own().LastUnlockedPlanetId; }
int PlanetRepositoryAbstract::GetMaxLayerReached(int planetId) const {
    return Own().LayerReached.GetValueOrDefault(planetId);
}
void PlanetRepositoryAbstract::SetMaxLayerReached(int planetId, int layer) {
    CHANGE(save.LayerReached[planetId] = layer);
}
void PlanetRepositoryAbstract::SetUnlockedPlanetIntroduced(int planetId) {
    CHANGE(save.UnlockedIntroduced[planetId] = true);
}
bool PlanetRepositoryAbstract::GetUnlockedPlanetIntroduced(int planetId) const {
    return Own().UnlockedIntroduced.GetValueOrDefault(planetId);
}
bool PlanetRepositoryAbstract::HasLayerData(int planetId) const { return Own().LayerReached.ContainsKey(planetId); }
int PlanetRepositoryAbstract::GetTotalUniqueCoresDestroyed() const {
    int total = 0;
    for (const auto& pair : Own().Level) total += pair.value;
    return total;
}
void PlanetRepositoryAbstract::SetDeathCountSinceUniqueCoreDestroyed(int deaths) {
    CHANGE_SHARED(save.DeathCountSinceUniqueCoreDestroyed = deaths);
}
int PlanetRepositoryAbstract::GetDeathCountSinceUniqueCoreDestroyed() const {
    return _save.Save().Get<PlanetsSave>().DeathCountSinceUniqueCoreDestroyed;
}
void PlanetRepositoryAbstract::StartCampaignRun(const CampaignRunProgressData& run) {
    CHANGE_SHARED(save.CampaignRunSave = {true, run.PlanetId, run.Level, run.PreviousMaxLevelReached, run.StartLevel,
                                          run.PlayerLevel, run.RevivesUsed, run.HealthPercent, run.Exp, run.Perks,
                                          ToSaved(run.ActivePerksCounter), run.PerkRerollsUsed,
                                          ToSaved(run.LevelResourceCounters), run.TimePlayed});
}
void PlanetRepositoryAbstract::ClearCampaignRun() { CHANGE_SHARED(save.CampaignRunSave = {}); }
CampaignRunProgressData PlanetRepositoryAbstract::GetCampaignRunProgress() const {
    const CampaignRunSave& run = _save.Save().Get<PlanetsSave>().CampaignRunSave;
    return {run.IsInProgress,
            run.PlanetId,
            run.LastLevelCleared,
            run.StartLevel,
            run.PlayerLevel,
            run.PreviousMaxLevelReached,
            run.RevivesUsed,
            run.ShipHealthPercent,
            run.Exp,
            run.Perks.value_or(std::vector<int>()),
            FromSaved(run.ActivePerksCounter),
            FromSaved(run.LevelResourceCounter),
            run.TimePlayed,
            run.RerollsUsed};
}
void PlanetRepositoryAbstract::SavePlanetMilestoneData(int planetId, std::vector<int> states) {
    CHANGE(save.MilestoneStates[planetId] = states);
}
std::vector<int> PlanetRepositoryAbstract::GetPlanetMilestoneData(int planetId) const {
    return Own().MilestoneStates.GetValueOrDefault(planetId);
}
void PlanetRepositoryAbstract::SetBestTime(int planetId, int seconds) {
    const int best = GetBestTime(planetId);
    if (best == 0 || seconds < best) CHANGE(save.BestTime[planetId] = seconds);
}
int PlanetRepositoryAbstract::GetBestTime(int planetId) const { return Own().BestTime.GetValueOrDefault(planetId); }
Mode PlanetRepositoryAbstract::GetSelectedMode() const { return Mode(_save.Save().Get<PlanetsSave>().SelectedMode); }
void PlanetRepositoryAbstract::SetSelectedMode(Mode mode) {
    if (mode != GetSelectedMode()) CHANGE_SHARED(save.SelectedMode = int(mode));
}

// ---- planets

const PlanetData& IPlanetService::GetPlanet(int planetId) const {
    if (const PlanetData* planet = Planets().Find(planetId)) return *planet;
    throw std::out_of_range("there is no planet " + std::to_string(planetId));
}
void IPlanetService::SetSelectedPlanet(int planetId) {
    GetPlanetRepository().SetSelectedPlanetId(planetId);
    Events().OnPlanetSelected().Raise(planetId);
}
void IPlanetService::SetPlanetMaxLevelReached(int planetId, int level) {
    if (level <= GetPlanetMaxLevelReached(planetId)) return;
    IPlanetRepository& progress = GetPlanetRepository();
    progress.SetMaxLevelReached(planetId, level);
    progress.SetMaxLayerReached(planetId, 0);
    progress.SetDeathCountSinceUniqueCoreDestroyed(0);
}
int IPlanetService::GetUnlockLevel(int planetId) const {
    const PlanetData* planet = Planets().Find(planetId);
    return planet ? planet->UnlockOnPreviousNextPlanetLevel : INT32_MAX;
}
bool IPlanetService::HasUnlockedPlanet(int planetId) const {
    return planetId == 0 || GetPlanetMaxLevelReached(planetId - 1) >= GetUnlockLevel(planetId);
}
void IPlanetService::TryToIntroduceNewPlanet(int planetId) {
    const int next = planetId + 1;
    if (!HasUnlockedPlanet(next) || GetPlanetRepository().GetUnlockedPlanetIntroduced(next)) return;
    GetPlanetRepository().SetLastUnlockedPlanet(next);
    GetPlanetRepository().SetUnlockedPlanetIntroduced(next);
}
void IPlanetService::SetMaxLayerReached(int planetId, int layer) {
    if (layer > GetMaxLayerReached(planetId)) GetPlanetRepository().SetMaxLayerReached(planetId, layer);
}
void IPlanetService::OnGameOver() {
    IPlanetRepository& progress = GetPlanetRepository();
    progress.SetDeathCountSinceUniqueCoreDestroyed(progress.GetDeathCountSinceUniqueCoreDestroyed() + 1);
}
const CoreData& IPlanetService::GetSelectedPlanetCoreData(int level) const {
    return GetPlanet(GetSelectedPlanetId()).CoreData.at(size_t(level));
}
const PlanetEnemiesData* IPlanetService::GetPlanetEnemiesData(int planetId, int level) const {
    const PlanetData* planet = Planets().Find(planetId);
    return planet ? planet->EnemiesData.Find(level) : nullptr;
}
std::vector<ResourceType> IPlanetService::GetPlanetResources(int planetId) const {
    std::vector<ResourceType> types;
    for (const LayerData& layer : GetPlanetLayerData(planetId))
        if (std::find(types.begin(), types.end(), layer.Type) == types.end()) types.push_back(layer.Type);
    return types;
}
int IPlanetService::GetLastUnlockedPlanetIdFromResource(std::string_view resource) const {
    const auto type = Parse<ResourceType>(resource);
    if (!type) throw std::invalid_argument("there is no resource " + std::string(resource));
    int best = -1;
    for (const auto& [id, planet] : Planets()) {
        const auto types = GetPlanetResources(id);
        if (std::find(types.begin(), types.end(), *type) == types.end() || !HasUnlockedPlanet(id)) continue;
        best = id;
        if (!IsPlanetCompleted(id)) break;
    }
    return best;
}
ResourceType IPlanetService::GetRandomCoreResource(Random& random) {
    return ResourceType(int(ResourceType::Blueprint1) + random.Range(0, 7));
}

IPlanetEvents& PlanetModeEvents::Now() {
    if (_repository.GetSelectedMode() == Mode::Hard) return _hard;
    return _normal;
}
IPlanetService& PlanetModeService::Now() const {
    switch (GetCurrentMode()) {
        case Mode::Normal: return _normal;
        case Mode::Hard: return _hard;
    }
    throw std::logic_error(Format("Unsupported mode: {0}", {int(GetCurrentMode())}));
}
void PlanetModeService::SelectMode(Mode mode) {
    _repository.SetSelectedMode(mode);
    _events.OnModeChanged.Raise(mode);
}

std::string ModeForReports(const IGameModeTrackerService& mode, const IPlanetModeService& planets) {
    const std::string name = mode.GetCurrentGameMode();
    return name == "linear" && planets.GetCurrentMode() == Mode::Hard ? "hard" : name;
}

void HardModeObjectActivator::OnCreated() {
    Owner().SetActive(_mode->GetCurrentGameMode() == "linear" && _planets->GetCurrentMode() == Mode::Hard);
}

namespace {
struct HardModeUnlockConfig : BaseUnlockConfig {};
}  // namespace
void InstallPlanets(Container& container) {
    container.Bind<PlanetRepository>();
    container.Bind<PlanetHardRepository>();
    container.Bind<VoidBreakerPlanetRepository>();
    container.Bind<PlanetConfigurationAsset>().As<IPlanetConfiguration>();
    ConfigAssetHelper::InstallResourceConfig<PlanetViewConfig>(container);
    container.Bind<PlanetEvents>();
    container.Bind<PlanetNormalService>();
    ConfigAssetHelper::InstallResourceConfig<HardPlanetViewConfig>(container);
    ConfigAssetHelper::InstallResourceConfig<HardModeUnlockConfig>(container);
    container.Bind<PlanetHardEvents>();
    container.Bind<PlanetHardService>();
    container.Bind<PlanetModeEvents>().As<IPlanetModeEvents>();
    container.Bind<PlanetModeService>().As<IPlanetModeService>();
}

void RegisterHardMode() { Templates::Register<HardModeObjectActivator>("HardModeObjectActivator"); }
