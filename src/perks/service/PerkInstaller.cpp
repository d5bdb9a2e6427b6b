#include "perks/service/PerkInstaller.h"

#include "combat/perks/PerkHooks.h"
#include "perks/service/ExternalPerks.h"
#include "perks/service/PerkFactory.h"
#include "perks/views/ChoosePerkPopup.h"
#include "perks/views/PerkViews.h"

void InstallPerks(Container& container) {
    ConfigAssetHelper::InstallConfig<PerkConfigAsset>(container);
    ConfigAssetHelper::InstallResourceConfig<PerksViewConfig>(container);
    container.Bind<PerkFactory>().As<IPerkFactory>();
    container.Bind<PerkService>().As<IPerkService>();
    InstallPerkHooks(container);
    container.Bind<PerkRarityCalculatorService>().As<IPerkRarityCalculatorService>();
    container.Bind<PerkEvents>();
    container.Bind<ExternalPerksService>();
    container.Bind<PerkOffer>();
}
