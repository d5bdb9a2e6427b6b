#pragma once
#include "app/config/ConfigReference.h"

class ICommandApplier;

// What the save knows of chests that were drawn.

class IChestRewardRepository {
public:
    virtual ~IChestRewardRepository() = default;
    // Chests that belong to a planet's level: the level of the last one; −1 before the first.
    virtual void SetRewardGiven(int planetId, int levelId) = 0;
    virtual int GetRewardGivenLevel(int planetId) const = 0;
    virtual bool IsRewardOnceGiven(int planetId) const = 0;
    /// Openings since the guarantee last held.
    virtual int GetGuaranteedRewardCounter(const std::string& guaranteeRuleId) const = 0;
    virtual void SetGuaranteedRewardCounter(const std::string& guaranteeRuleId, int count) = 0;
};
class ChestRewardsRepository : public IChestRewardRepository {
public:
    explicit ChestRewardsRepository(ICommandApplier& save) : _save(save) {}
    void SetRewardGiven(int planetId, int levelId) override;
    int GetRewardGivenLevel(int planetId) const override;
    bool IsRewardOnceGiven(int planetId) const override;
    int GetGuaranteedRewardCounter(const std::string& guaranteeRuleId) const override;
    void SetGuaranteedRewardCounter(const std::string& guaranteeRuleId, int count) override;

private:
    ICommandApplier& _save;
};

class IPredefinedChestRewardsRepository {
public:
    virtual ~IPredefinedChestRewardsRepository() = default;
    virtual int GetGivenPredefinedRewardsCount(const std::string& chestId) const = 0;
    virtual void SetGivenPredefinedRewardsCount(const std::string& chestId, int rewardsCount) = 0;
};
class PredefinedChestRewardsRepository : public IPredefinedChestRewardsRepository {
public:
    explicit PredefinedChestRewardsRepository(ICommandApplier& save) : _save(save) {}
    int GetGivenPredefinedRewardsCount(const std::string& chestId) const override;
    void SetGivenPredefinedRewardsCount(const std::string& chestId, int rewardsCount) override;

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
                                  IPredefinedChestRewardsRepository& repository)
        : _config(config), _repository(repository) {}
    /// The item that the next draw must give, which then counts as given. None for an ordinary draw.
    std::optional<std::string> TakeNext(const std::string& chestId);

private:
    ConfigReference<PredefinedChestRewardsConfig>& _config;
    IPredefinedChestRewardsRepository& _repository;
};
