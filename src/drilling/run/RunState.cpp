#include "drilling/run/RunState.h"

#include "combat/perks/PerksRepository.h"
#include "combat/perks/Rerolls.h"
#include "combat/revives/Revives.h"

void InstallRunState(Container& container) {
    container.Bind<ILevelProgressionRepository>();
    container.Bind<IReviveRepository>();
    container.Bind<IPerksRepository>();
    container.Bind<GameplayPerkRerollService>();
}
