#include "perks/service/ExternalPerks.h"
#include "perks/service/PerkFactory.h"
#include "perks/views/ChoosePerkPopup.h"
#include "perks/views/PerkViews.h"

/// For every fight: the perks of ship, gear and planet work.
void InstallPerks(Container& container) {
    ConfigAssetHelper::InstallConfig<PerkConfigAsset>(container);
    ConfigAssetHelper::InstallResourceConfig<PerksViewConfig>(container);
    container.Bind<PerkFactory>().As<IPerkFactory>();
    container.Bind<PerkService>().As<IPerkService>();
    container.Bind<PerkEvents>();
    container.Bind<ExternalPerksService>();
}

/// For those in which the player gains levels, and chooses a perk for each.
void InstallPerkOffer(Container& container) {
    container.Bind<PerkRarityCalculatorService>();
    container.Bind<PerkOffer>();
}
