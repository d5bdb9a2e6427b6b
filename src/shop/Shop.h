#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/ConditionReads.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/limits/UsageLimits.h"
#include "economy/rewards/Rewards.h"
#include "ui/popups/PopupParameters.h"

class AnalyticsEventsSender;
class IArtifactService;
class PlayerWalletService;
class PowerModulesUnlockService;

/// How a chest was had.
ENUM(BoughtType, Gems = 0, Key = 1, Ad = 2)

/// A kind of chest that the shop sells.
struct ChestStand {
    std::string ChestId, KeyType;
    int GemsPriceFor1Chest = 0, GemsPriceFor10Chests = 0;
    std::string FreeAd;  // the limit of its free chest; empty: there is none
    FIELDS(ChestId, KeyType, GemsPriceFor1Chest, GemsPriceFor10Chests, FreeAd)
};
/// assets/config/BuyChestsWithGemsConfig.json.
struct BuyChestsWithGemsConfig {
    std::vector<ChestStand> Stands;
    FIELDS(Stands)
};
/// assets/config/ShopGemsConfig.json.
struct ShopGemsConfig {
    int FreeAdGemsAmount = 10;
    FIELDS(FreeAdGemsAmount)
};

/// When the shop opens: assets/config/ShopUnlockConfig.json.
struct ShopUnlockConfig : BaseUnlockConfig {};

/// What the next chests of a stand cost.
struct ChestPrice {
    BoughtType Type = BoughtType::Gems;
    int Chests = 1;
    double Amount = 0;  // of gems or keys
    bool IsEnough = true;
};

/// How many chests the player has taken for a film in the shop, ever.
class ShopRepository : public IFreeChests {
public:
    explicit ShopRepository(ICommandApplier& save) : _save(save) {}
    void IncrementFreeChestClaimed();
    int GetFreeChestClaimed() const override;

private:
    ICommandApplier& _save;
};

/// Sells chests for keys and gems, and gives what is free every day.
class ShopService {
public:
    ShopService(FeatureUnlockService& unlocks, ConfigReference<ShopUnlockConfig>& gate,
                ConfigReference<BuyChestsWithGemsConfig>& chests, ConfigReference<ShopGemsConfig>& gems,
                ShopRepository& repository, PlayerWalletService& wallet, RewardGiverService& rewards,
                UsageLimitService& limits, PowerModulesUnlockService& modules, IArtifactService& artifacts,
                AnalyticsEventsSender& analytics)
        : _unlocks(unlocks),
          _gate(gate),
          _chests(chests),
          _gems(gems),
          _repository(repository),
          _wallet(wallet),
          _rewards(rewards),
          _limits(limits),
          _modules(modules),
          _artifacts(artifacts),
          _analytics(analytics) {}
    bool IsUnlocked() const;
    std::string GetLockedText() const;
    const ChestStand& GetStand(std::string_view chestId) const;
    /// Those of modules and artifacts open with these.
    bool IsOpen(const ChestStand& stand) const;
    /// For one chest, or as many as there are keys, and for ten. First come keys, then a film, then gems.
    ChestPrice GetPrice(const ChestStand& stand, bool isForTen) const;
    /// False if there are too few gems.
    bool Buy(const ChestStand& stand, bool isForTen);
    /// After its film.
    void TakeFreeChest(const ChestStand& stand);
    /// 0 while there is one, and for chests that are never free.
    int64_t GetSecondsToFreeChest(const ChestStand& stand) const;
    /// After its film.
    void TakeFreeGems();
    int GetFreeGemsAmount() const { return _gems->FreeAdGemsAmount; }
    int CountFreeGemsLeft() const;
    int64_t GetSecondsToFreeGems() const { return _limits.GetTimeLeft("ShopFreeGems"); }

    /// A key is there, or a film that was not watched today.
    bool HasChestNews() const;
    bool HasGemsNews() const;

private:
    void Give(const std::string& chestId, int count, BoughtType type);
    bool IsFresh(const std::string& limit) const { return _limits.GetTimeLeft(limit) < 1; }
    FeatureUnlockService& _unlocks;
    ConfigReference<ShopUnlockConfig>& _gate;
    ConfigReference<BuyChestsWithGemsConfig>& _chests;
    ConfigReference<ShopGemsConfig>& _gems;
    ShopRepository& _repository;
    PlayerWalletService& _wallet;
    RewardGiverService& _rewards;
    UsageLimitService& _limits;
    PowerModulesUnlockService& _modules;
    IArtifactService& _artifacts;
    AnalyticsEventsSender& _analytics;
};

/// Where the shop opens: at "Gems" or a key that the player lacks; else at its top.
struct ShopPopupParameters : PopupParameters {
    explicit ShopPopupParameters(std::string currency) : Currency(std::move(currency)) {}
    std::string Currency;
};
