#include "perks/data/PerkTables.h"

#include "app/sheets/GameplayPerksConfig.h"

void PerkConfigAsset::Load() {
    const auto perks = LoadSheet<GameplayPerksConfig_Perks>();
    for (size_t i = 0; i < perks.type.size(); i++) {
        PerkData& perk = PerksData.emplace_back();
        perk.Type = Named<PerkType>(perks.type[i], perks.SheetName);
        perk.Rarity = Named<Rarity>(perks.rarity[i], perks.SheetName);
        perk.PerkStats = ValuesByName<PerkStatType>(perks.perks[i], perks.SheetName);
        for (const std::string& tag : perks.tags[i]) perk.Tags.push_back(Named<PropertyTag>(tag, perks.SheetName));
        perk.IsUnique = perks.is_unique[i];
    }
    const auto planets = LoadSheet<GameplayPerksConfig_PlanetPerks>();
    for (size_t i = 0; i < planets.type.size(); i++) {
        PerkData& perk = PlanetPerksData.emplace_back();
        perk.Type = Named<PerkType>(planets.type[i], planets.SheetName);
        perk.PerkStats = ValuesByName<PerkStatType>(planets.perks[i], planets.SheetName);
        perk.IsUnique = true;
        for (const auto& [stat, value] : perk.PerkStats) perk.OverridableStats.push_back(stat);
    }
}

const PerkData* PerkConfigAsset::Find(const std::vector<PerkData>& perks, PerkType type) {
    const auto found = std::find_if(perks.begin(), perks.end(), [type](const PerkData& p) { return p.Type == type; });
    return found == perks.end() ? nullptr : &*found;
}
