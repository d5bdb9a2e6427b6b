#pragma once
#include "combat/perks/PerkData.h"

/// Every perk that there is, from the sheets GameplayPerksConfig_Perks and GameplayPerksConfig_PlanetPerks.
class PerkConfigAsset {
public:
    void Load();
    /// Null for a kind that is in no row. Of several rows the first one counts.
    const PerkData* GetPerkData(PerkType type) const { return Find(PerksData, type); }
    /// What a planet's property does; its value takes the place of the first stat.
    const PerkData* GetPlanetPerkData(PerkType type) const { return Find(PlanetPerksData, type); }

    std::vector<PerkData> PerksData, PlanetPerksData;

private:
    static const PerkData* Find(const std::vector<PerkData>& perks, PerkType type);
};
