#pragma once
#include "power/chests/Chest.h"
#include "power/chests/ChestTables.h"

class IArtifactService;
class IChestRewardRepository;
class IPlayerWalletEvents;
class PredefinedChestRewardsService;
class ResourceChestSplitter;

/// Draws what is in a chest: first what everybody gets, then what is due by guarantee, else by weight.
class ChestGeneratorService : public IChestGeneratorService {
public:
    ChestGeneratorService(IChestWeightsConfiguration& weights, ItemRewardsConfigurationAsset& items,
                          PredefinedChestRewardsService& predefined, IEquipmentService& equipment,
                          IPlayerWalletEvents& wallet, ResourceChestSplitter& resources,
                          IChestRewardRepository& counters, IArtifactService& artifacts, Random& random)
        : _weights(weights),
          _items(items),
          _predefined(predefined),
          _equipment(equipment),
          _wallet(wallet),
          _resources(resources),
          _counters(counters),
          _artifacts(artifacts),
          _random(random) {}
    bool HasChest(std::string_view chestId) const override;
    Chest GetChestReward(const std::string& chestId, double rewardAmount) override;

private:
    using Prize = std::shared_ptr<IPrize>;
    ChestBand DrawBand(const ChestWeight& chest);
    const GuaranteedReward* FindDue(const ChestWeight& chest) const;
    void CountOpening(const ChestWeight& chest);
    /// A prize as good as a guarantee, or better in tier, begins its count anew.
    void Reset(const ChestWeight& chest, const ChestBand& drawn);
    // Null, with a line in the log, when nothing in the game fits.
    Prize ItemOf(const ChestBand& band, bool isModule);
    Prize ArtifactOf(const ChestBand& band, const ChestWeight& chest, const Chest& before);
    Prize ResourceOf(const std::string& currency, double amount);
    IChestWeightsConfiguration& _weights;
    ItemRewardsConfigurationAsset& _items;
    PredefinedChestRewardsService& _predefined;
    IEquipmentService& _equipment;
    IPlayerWalletEvents& _wallet;
    ResourceChestSplitter& _resources;
    IChestRewardRepository& _counters;
    IArtifactService& _artifacts;
    Random& _random;
};

void InstallChestRewards(Container& container);
