#include "power/chests/ChestTables.h"

#include "app/sheets/ChestsConfig.h"

namespace {
Rarity ChestRarity(std::string_view name, std::string_view sheet) {
    const Rarity rarity = Named<Rarity>(name, sheet);
    if (rarity < Rarity::Common || rarity > Rarity::Legendary)
        throw DataError(Format("{0}: no chest holds anything {1}", {sheet, name}));
    return rarity;
}
}  // namespace

ChestWeightsConfigurationAsset::ChestWeightsConfigurationAsset() {
    using enum Rarity;
    const auto items = LoadSheet<ChestsConfig_ChestsWeights>();
    for (size_t i = 0; i < items.chest_id.size(); i++) {
        ChestWeight& chest = _chests.emplace_back(items.chest_id[i]);
        chest.Bands = {{items.common_weight[i], Common},
                       {items.uncommon_weight[i], Uncommon},
                       {items.rare_weight[i], Rare},
                       {items.epic_weight[i], Epic},
                       {items.legendary_weight[i], Legendary},
                       {items.epic_s_weight[i], Epic, 1},
                       {items.legendary_s_weight[i], Legendary, 1}};
        for (const auto& [rule, amount] : items.guaranteed_rewards[i]) {
            if (rule == "EMPTY") continue;
            const auto parts = Split(rule, '_');
            const auto tier = parts.size() == 2 ? ParseInt(parts[1]) : std::nullopt;
            if (!tier) throw DataError("Invalid guaranteed reward format: " + rule);
            const Rarity rarity = ChestRarity(parts[0], ChestsConfig_ChestsWeights::SheetName);
            chest.GuaranteedRewards.push_back({rarity, int(*tier), int(amount), chest.ChestId + "_" + rule});
        }
    }
    const auto artifacts = LoadSheet<ChestsConfig_ArtifactChestsWeights>();
    for (size_t i = 0; i < artifacts.chest_id.size(); i++) {
        ChestWeight& chest = _chests.emplace_back(artifacts.chest_id[i]);
        chest.ShardsRewardAmount = artifacts.shards_amount[i];
        chest.Bands = {
            {artifacts.rare_weight[i], Rare},           {artifacts.rare_weight_shards[i], Rare, 0, true},
            {artifacts.epic_weight[i], Epic},           {artifacts.epic_weight_shards[i], Epic, 0, true},
            {artifacts.legendary_weight[i], Legendary}, {artifacts.legendary_weight_shards[i], Legendary, 0, true}};
        for (const auto& [rule, amount] : artifacts.guaranteed_rewards[i])
            if (rule != "EMPTY")
                chest.GuaranteedRewards.push_back({ChestRarity(rule, ChestsConfig_ArtifactChestsWeights::SheetName), 0,
                                                   int(amount), chest.ChestId + "_" + rule});
    }
}
const ChestWeight* ChestWeightsConfigurationAsset::GetChestWeights(std::string_view chestId) const {
    for (const ChestWeight& chest : _chests)
        if (chest.ChestId == chestId) return &chest;
    return nullptr;
}

ItemRewardsConfigurationAsset::Rewards ItemRewardsConfigurationAsset::GetWeaponRewards(Rarity rarity, int tier) const {
    Rewards rewards;
    for (const ItemData& item : _catalogue.GetAllItems())
        if (item.Rarity == rarity && item.Tier == tier && item.Type != Loadout::PowerModulesKey)
            rewards.push_back(&item);
    return rewards;
}
ItemRewardsConfigurationAsset::Rewards ItemRewardsConfigurationAsset::GetPowerModulesRewards(Rarity rarity) const {
    Rewards rewards;
    for (const ItemData& item : _catalogue.GetAllItems())
        if (item.Rarity == rarity && item.Type == Loadout::PowerModulesKey) rewards.push_back(&item);
    return rewards;
}
