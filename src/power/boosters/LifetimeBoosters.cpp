#include "power/boosters/LifetimeBoosters.h"

#include "engine/core/Container.h"

void InstallLifetimeBoosters(Container& container) {
    container.Bind<LifetimeBoosterService>().As<ILifetimeBoosterService>();
}
