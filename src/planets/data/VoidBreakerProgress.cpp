#include "planets/data/VoidBreakerProgress.h"

#include "persistence/records/Events.h"
#include "persistence/SaveCommands.h"

namespace {
template <class F>
struct RiftCommand : BatchCommand {
    explicit RiftCommand(F change) : Change(std::move(change)) {}
    void Execute(Save& save) override { Change(save.Change<VoidBreakerSave>()); }
    F Change;
};
const VoidBreakerSave& Rift(const ICommandApplier& save) { return save.Save().Get<VoidBreakerSave>(); }
}  // namespace

void VoidBreakerPlanetRepository::SetMaxLevelReached(int, int level) {
    _save.Apply(RiftCommand([=](VoidBreakerSave& save) { save.MaxLevel = level; }));
}
int VoidBreakerPlanetRepository::GetMaxLevelReached(int) const { return Rift(_save).MaxLevel; }
void VoidBreakerPlanetRepository::SetMaxLayerReached(int, int layer) {
    _save.Apply(RiftCommand([=](VoidBreakerSave& save) { save.LayerReached = layer; }));
}
int VoidBreakerPlanetRepository::GetMaxLayerReached(int) const { return Rift(_save).LayerReached; }
bool VoidBreakerPlanetRepository::HasLayerData(int) const { return Rift(_save).LayerReached != -1; }

void VoidBreakerPlanetRepository::StartCampaignRun(const CampaignRunProgressData& run) {
    _save.Apply(RiftCommand([&](VoidBreakerSave& save) {
        save.VoidBreakerRunSave = {run.Level,
                                   run.StartLevel,
                                   run.PreviousMaxLevelReached,
                                   run.RevivesUsed,
                                   run.HealthPercent,
                                   true,
                                   run.TimePlayed,
                                   ToSaved(run.LevelResourceCounters),
                                   run.PlayerLevel,
                                   run.Perks,
                                   ToSaved(run.ActivePerksCounter),
                                   run.PerkRerollsUsed};
    }));
}
void VoidBreakerPlanetRepository::ClearCampaignRun() {
    _save.Apply(RiftCommand([](VoidBreakerSave& save) { save.VoidBreakerRunSave = {}; }));
}
CampaignRunProgressData VoidBreakerPlanetRepository::GetCampaignRunProgress() const {
    const VoidBreakerRunSave& saved = Rift(_save).VoidBreakerRunSave;
    CampaignRunProgressData run;
    run.IsInProgress = saved.IsInProgress;
    run.Level = saved.Level;
    run.StartLevel = saved.StartLevel;
    run.PlayerLevel = saved.PlayerLevel;
    run.PreviousMaxLevelReached = saved.PreviousMaxLevel;
    run.RevivesUsed = saved.RevivesUsed;
    run.HealthPercent = saved.HealthPercent;
    run.Perks = saved.Perks.value_or(std::vector<int>());
    run.ActivePerksCounter = FromSaved(saved.ActivePerksCounter);
    run.LevelResourceCounters = FromSaved(saved.LevelResourceCounter);
    run.TimePlayed = saved.TimePlayed;
    run.PerkRerollsUsed = saved.RerollsUsed;
    return run;
}
