#include "combat/perks/PerkData.h"
#include "combat/perks/PerkHooks.h"

PerkStats PerkData::CopyOverwrittenParameters(const std::vector<double>& values) const {
    ::PerkStats stats = PerkStats;
    for (size_t i = 0; i < std::min(values.size(), OverridableStats.size()); i++)
        stats[OverridableStats[i]] = values[i];
    return stats;
}

void InstallPerkHooks(Container& container) {
    container.Bind<IPerkHandlerEvents>();
    container.Bind<IPerksHandlerService>();
}
