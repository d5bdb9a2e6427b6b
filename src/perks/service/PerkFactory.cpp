#include "perks/service/PerkFactory.h"

std::unique_ptr<GameplayPerk> PerkFactory::GeneratePerk(const PerkData& data, bool isFirstTimeApplied) {
    static const PerkKinds kinds = [] {
        PerkKinds all;
        for (const auto offer : {OfferStatPerks, OfferFireModePerks, OfferHealthPerks, OfferShieldPerks,
                                 OfferDrillPerks, OfferSpeedPerks, OfferCriticalPerks, OfferCorePerks})
            offer(all);
        return all;
    }();
    const PerkKinds::Maker make = kinds.Find(data.Type);
    if (!make) {
        const std::string_view name = NameOf(data.Type);
        throw UnknownPerk("[GameplayPerk] Unknown item perk type: " +
                          (name.empty() ? std::to_string(int(data.Type)) : std::string(name)));
    }
    PerkServices services = _services;
    services.IsFirstTimeApplied = isFirstTimeApplied;
    return make(data, services);
}
