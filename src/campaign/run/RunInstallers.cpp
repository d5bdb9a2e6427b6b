#include "campaign/run/RunInstallers.h"

#include "campaign/run/Experience.h"
#include "campaign/run/FirstRun.h"
#include "campaign/run/Hud.h"
#include "campaign/run/LevelProgression.h"
#include "combat/ship/ShipView.h"

void InstallLevelProgression(Container& container) {
    container.Bind<LevelProgressionEvents>();
    container.Bind<RunMemory>();
    container.Bind<RunReports>();
    container.Bind<LevelProgressionService>().As<ILevelProgressionService>();
    container.Bind<PerkExperienceEvents>();
    container.Bind<CanvasGroupController>();
    container.Bind<FirstRun>();
}

void InstallSpawner(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<ShipSpawnConfig>(container);
    container.Bind<ShipFactory>();
}
