#pragma once
#include "power/equipment/ItemViews.h"
#include "power/ships/ShipData.h"
#include "ui/popups/PopupParameters.h"

struct ShipViewData {
    std::string ShipId, NameKey, DescriptionKey, ShipIconSmall, ShipIconBig, ShipIconResource;
    std::string ShipName() const;
    std::string ShipDescription() const;
    FIELDS(ShipId, NameKey, DescriptionKey, ShipIconSmall, ShipIconBig, ShipIconResource)
};
/// How a stat of ships is shown.
struct ShipStatName {
    ShipStatType Type = ShipStatType::MoneySiphon;
    std::string StatName;  // a text key
    bool IsPercentage = false;
    FIELDS(Type, StatName, IsPercentage)
};
/// Names and pictures: assets/config/ShipViewConfig.json. What is asked for must be there: else std::out_of_range.
struct ShipViewConfig {
    std::vector<ShipViewData> Ships;
    std::vector<ShipStatName> Stats;
    FIELDS(Ships, Stats)
    const ShipViewData& GetShipViewData(std::string_view shipId) const;
    const ShipStatName& GetShipStatName(ShipStatType type) const;
};

using ShipRarityColorData = ItemRarityColorData;
/// assets/config/ShipRarityColorConfig.json.
struct ShipRarityColorConfig {
    std::vector<ShipRarityColorData> Rarities;
    FIELDS(Rarities)
    /// Null for a rarity without colours.
    const ShipRarityColorData* GetShipRarityColorData(Rarity rarity) const;
};

/// For the popup that shows a new ship.
struct ShipRewardPopupParameters : PopupParameters {
    std::string ShipId;
    std::function<void()> OnEnd;
};
