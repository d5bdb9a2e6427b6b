#pragma once
#include "app/config/ConfigReference.h"

class ICommandApplier;

// What the save knows of chests that were drawn.

class ChestRewardsRepository {
public:
    explicit ChestRewardsRepository(ICommandApplier& save) : _save(save) {}
    // Chests that belong to a planet's level: the level of the last one; −1 before the first.
    void SetRewardGiven(int planetId, int levelId);
    int GetRewardGivenLevel(int planetId) const;
    bool IsRewardOnceGiven(int planetId) const;
    /// Openings since the guarantee last held.
    int GetGuaranteedRewardCounter(const std::string& guaranteeRuleId) const;
    void SetGuaranteedRewardCounter(const std::string& guaranteeRuleId, int count);

private:
    ICommandApplier& _save;
};

class PredefinedChestRewardsRepository {
public:
    explicit PredefinedChestRewardsRepository(ICommandApplier& save) : _save(save) {}
    int GetGivenPredefinedRewardsCount(const std::string& chestId) const;
    void SetGivenPredefinedRewardsCount(const std::string& chestId, int rewardsCount);

private:
    ICommandApplier& _save;
};

struct PredefinedChestRewardsData {
    std::string ChestId;
    std::vector<std::string> RewardIds;
    FIELDS(ChestId, RewardIds)
};
/// The first draws of a player's life are the same for everybody: assets/config/PredefinedChestRewardsConfig.json.
struct PredefinedChestRewardsConfig {
    std::vector<PredefinedChestRewardsData> Chests;
    FIELDS(Chests)
    void Load() const;
};
class PredefinedChestRewardsService {
public:
    PredefinedChestRewardsService(ConfigReference<PredefinedChestRewardsConfig>& config,
                                  PredefinedChestRewardsRepository& repository)
        : _config(config), _repository(repository) {}
    /// The item that the next draw must give, which then counts as given. None for an ordinary draw.
    std::optional<std::string> TakeNext(const std::string& chestId);

private:
    ConfigReference<PredefinedChestRewardsConfig>& _config;
    PredefinedChestRewardsRepository& _repository;
};
