#pragma once
#include "app/config/ConfigReference.h"
#include "economy/wallet/CurrencyTypes.h"

/// Chests that hold no items but currencies: their amount is split at random over a random choice of kinds.

struct ChestPrizesAmountData {
    std::string ChestId;
    int MinDifferentPrizes = 1, MaxDifferentPrizes = 1;
    FIELDS(ChestId, MinDifferentPrizes, MaxDifferentPrizes)
};
/// How many kinds one opening may hold: assets/config/ChestPrizeAmountConfig.json.
struct ChestPrizeAmountConfig {
    std::vector<ChestPrizesAmountData> Chests;
    FIELDS(Chests)
    /// Lowest and highest; one kind, with a line in the log, for a chest without an entry.
    std::pair<int, int> GetDifferentPrizeAmount(std::string_view chestId) const;
};

using ResourceShares = std::vector<std::pair<ResourceType, double>>;

class ResourceChestSplitter {
public:
    ResourceChestSplitter(ConfigReference<ChestPrizeAmountConfig>& config, Random& random)
        : _config(config), _random(random) {}
    static bool IsResourceChest(std::string_view chestId);
    /// What one opening of BlueprintChest1, BlueprintChest2 or ShipCardChest1 holds.
    ResourceShares Split(std::string_view chestId, double amount) const;
    /// Whole parts, and whatever is left for the last. Kinds whose part is below 1 get nothing.
    static ResourceShares DistributeValues(std::vector<ResourceType> prizes, double totalAmount, int minPrizes,
                                           int maxPrizes, Random& random);

private:
    ConfigReference<ChestPrizeAmountConfig>& _config;
    Random& _random;
};
void InstallResourceChests(Container& container);
