#include "perks/data/PerkTables.h"

#include "economy/rewards/Rarity.h"
#include "engine/core/Sheet.h"

namespace {
struct PerkRow {
    PerkType type{};
    ::Rarity rarity{};
    PerkStats perks;
    std::vector<PropertyTag> tags;
    bool is_unique = false;
    FIELDS(type, rarity, perks, tags, is_unique)
};
struct PlanetPerkRow {
    PerkType type{};
    PerkStats perks;
    FIELDS(type, perks)
};
}  // namespace

void PerkConfigAsset::Load() {
    for (const PerkRow& row : LoadRows<PerkRow>("GameplayPerksConfig_Perks"))
        PerksData.push_back({.Type = row.type,
                             .PerkStats = row.perks,
                             .Tags = row.tags,
                             .Rarity = row.rarity,
                             .IsUnique = row.is_unique});
    for (const PlanetPerkRow& row : LoadRows<PlanetPerkRow>("GameplayPerksConfig_PlanetPerks")) {
        PerkData& perk = PlanetPerksData.emplace_back();
        perk.Type = row.type;
        perk.PerkStats = row.perks;
        perk.IsUnique = true;
        for (const auto& [stat, value] : row.perks) perk.OverridableStats.push_back(stat);
    }
}

const PerkData* PerkConfigAsset::Find(const std::vector<PerkData>& perks, PerkType type) {
    const auto found = std::find_if(perks.begin(), perks.end(), [type](const PerkData& p) { return p.Type == type; });
    return found == perks.end() ? nullptr : &*found;
}
