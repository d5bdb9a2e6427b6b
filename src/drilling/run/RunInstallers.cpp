#include "drilling/run/RunInstallers.h"

#include "combat/run/Experience.h"
#include "drilling/run/FightMusic.h"
#include "drilling/run/FirstRun.h"
#include "drilling/run/Hud.h"
#include "drilling/run/LevelProgression.h"
#include "drilling/run/ShipSpawner.h"

void InstallLevelProgression(Container& container) {
    container.Bind<LevelProgressionEvents>();
    container.Bind<RunMemory>();
    container.Bind<RunReports>();
    container.Bind<LevelProgressionService>().As<ILevelProgressionService>();
    container.Bind<PerkExperienceEvents>();
    container.Bind<CanvasGroupController>();
    container.Bind<FirstRun>();
    container.Bind<FightMusic>();
}

void InstallSpawner(Container& container) {
    ConfigAssetHelper::InstallResourceConfig<ShipSpawnConfig>(container);
    container.Bind<ShipFactory>();
    container.BindFactory<CampaignSpawnerService>([](Container& c) {
        return new CampaignSpawnerService(c.Get<ShipFactory>(), c.Get<ConfigReference<ShipSpawnConfig>>(),
                                          c.Get<IPlanetModeService>(), c.Get<IPlanetModeEvents>(), c.Get<ShipService>(),
                                          c.Get<ShipStatService>(), c.Get<IShipStatsProxy>(),
                                          c.Get<ILevelProgressionService>(), c.Get<ILevelProgressionEvents>(),
                                          c.Get<CameraService>(), c.Get<GravityService>(), c.Get<Random>(), c);
    });
}
