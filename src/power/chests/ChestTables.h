#pragma once
#include "economy/rewards/Rarity.h"
#include "power/equipment/ItemCatalogue.h"

/// One part of what a chest may give.
struct ChestBand {
    double Weight = 0;  // against the chest's other bands; any scale
    ::Rarity Rarity = ::Rarity::Common;
    int Tier = 0;             // 1: super tier
    bool IsResource = false;  // pieces of an artifact in place of the artifact
};
/// After so many openings without such a prize there is one.
struct GuaranteedReward {
    ::Rarity Rarity = ::Rarity::Common;
    int Tier = 0, Amount = 0;
    /// What its openings are counted under: "EquipmentChest3_Epic_1".
    std::string Id;
};
struct ChestWeight {
    std::string ChestId;
    std::vector<ChestBand> Bands;  // from the most common to the best
    std::vector<GuaranteedReward> GuaranteedRewards;
    double ShardsRewardAmount = 0;  // pieces that one draw brings
};

class IChestWeightsConfiguration {
public:
    virtual ~IChestWeightsConfiguration() = default;
    /// Null for a chest without a row.
    virtual const ChestWeight* GetChestWeights(std::string_view chestId) const = 0;
};
class ChestWeightsConfigurationAsset : public IChestWeightsConfiguration {
public:
    ChestWeightsConfigurationAsset();
    const ChestWeight* GetChestWeights(std::string_view chestId) const override;

private:
    std::vector<ChestWeight> _chests;
};

/// What a band may turn into: all of the catalogue but what is built into ships.
class ItemRewardsConfigurationAsset {
public:
    using Rewards = std::vector<const ItemData*>;
    explicit ItemRewardsConfigurationAsset(ItemCatalogue& catalogue) : _catalogue(catalogue) {}
    Rewards GetWeaponRewards(Rarity rarity, int tier) const;
    Rewards GetPowerModulesRewards(Rarity rarity) const;

private:
    ItemCatalogue& _catalogue;
};
