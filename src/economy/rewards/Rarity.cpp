#include "economy/rewards/Rarity.h"

#include "engine/ui/Ui.h"

int RarityExtensions::NormalizeRarity(Rarity rarity) {
    switch (rarity) {
        case Rarity::Unique: return -1;
        case Rarity::Common: return 0;
        case Rarity::Uncommon: return 1;
        case Rarity::Rare: return 2;
        case Rarity::Epic: return 3;
        case Rarity::Epic1: return 4;
        case Rarity::Epic2: return 5;
        case Rarity::Legendary: return 6;
        case Rarity::Legendary1: return 7;
        case Rarity::Legendary2: return 8;
        case Rarity::Legendary3: return 9;
        case Rarity::Mythic: return 10;
        case Rarity::Mythic1: return 11;
        case Rarity::Mythic2: return 12;
        case Rarity::Mythic3: return 13;
    }
    return 0;
}

std::string RarityExtensions::ToLocalizedString(Rarity rarity) {
    if (rarity == Rarity::Unique) return "Unique";
    const std::string_view name = NameOf(rarity);
    return name.empty() ? "" : Texts::Get("RARITY_" + ToUpper(name));
}
