#include "drilling/run/RunState.h"

#include "combat/perks/PerksRepository.h"
#include "combat/perks/Rerolls.h"

void InstallRunState(Container& container) {
    container.Bind<InMemoryLevelProgressionRepository>().As<ILevelProgressionRepository>();
    container.Bind<InMemoryLevelProgressionReviveRepository>().As<IReviveRepository>();
    container.Bind<IPerksRepository>();
    container.Bind<GameplayPerkRerollService>();
}
