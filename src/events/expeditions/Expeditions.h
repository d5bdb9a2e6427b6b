#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/Rarity.h"
#include "economy/rewards/Rewards.h"

class ExpeditionStatueService;
class ITimeProvider;
class ITimerService;
class PlayerWalletService;
class Random;
class ShipStatService;

struct ExpeditionData {
    int id = 0;
    Rarity rarity{};
    std::vector<RewardData> reward;
    int64_t duration = 0;  // in seconds
    std::vector<Rarity> requirement_ships;
    int requirement_stars = 0;  // of the better ship
    FIELDS(id, rarity, reward, duration, requirement_ships, requirement_stars)
};
struct DispatchConfig {
    std::vector<ExpeditionData> Expeditions;
    std::vector<double> GetMorePrices;  // of one day, in gems
    void Load();
    const ExpeditionData* Find(int id) const;
};

ENUM(ExpeditionStatus, NotStarted, InProgress, Completed, Claimed)

struct Expedition {
    std::string Id;  // also of its timer
    const ExpeditionData* Data = nullptr;
    ExpeditionStatus Status = ExpeditionStatus::NotStarted;
    std::vector<std::string> AssignedShips;  // while it flies
};

/// What keeps two ships from leaving.
ENUM(CrewLack, Nothing, BothShips, OneShip, Rarity, Stars)

/// Up to two ships, each at the place where it fits.
struct Crew {
    std::array<std::string, 2> Ships;  // empty: nobody yet
    std::array<bool, 2> Fits{};        // as rare as its place asks for
    int Stars = 0;                     // of the better ship
    CrewLack Lack = CrewLack::BothShips;
};

/// Sends two ships at a time, for hours; they come home with Amber. New expeditions come each day, more of them for gems.
/// What flies or is home already stays.
class ExpeditionDispatchService {
public:
    static constexpr const char* TimerId = "ExpeditionsDispatchTimer";
    ExpeditionDispatchService(ICommandApplier& save, ConfigReference<DispatchConfig>& config,
                              ExpeditionStatueService& statue, ShipStatService& ships, PlayerWalletService& wallet,
                              RewardGiverService& rewards, ITimeProvider& time, ITimerService& timers, Random& random)
        : _save(save),
          _config(config),
          _statue(statue),
          _ships(ships),
          _wallet(wallet),
          _rewards(rewards),
          _time(time),
          _timers(timers),
          _random(random) {}
    void Initialize();
    void Dispose() { _subscriptions.Clear(); }

    /// Who is home comes first, then who is out, then what waits; the rarest first.
    std::vector<Expedition> GetCurrentExpeditions() const;
    int Count(ExpeditionStatus status) const;
    /// One is home, or could leave with ships that are.
    bool HasAvailableExpeditions() const;
    int64_t GetSecondsLeft(const Expedition& expedition) const;
    int64_t SecondsToNewOnes() const;

    bool IsShipDispatched(std::string_view shipId) const;
    Crew Arrange(const ExpeditionData& expedition, const std::vector<std::string>& ships) const;
    /// False if it is gone, or if this crew lacks something.
    bool ActivateExpedition(const std::string& id, const std::vector<std::string>& ships);
    /// Empty unless it is home.
    std::vector<RewardHandler> ClaimExpedition(const std::string& id);

    double GetMoreExpeditionsPrice() const;
    /// False if there are too few gems.
    bool BuyMore();

    Subject<> OnExpeditionsChanged;

private:
    bool HasCrewFor(const ExpeditionData& expedition) const;
    void Restore();
    void CreateNewExpeditions();
    void ResetExpeditions();
    void Follow(const std::string& id, int64_t seconds);
    void Complete(const std::string& id);
    ICommandApplier& _save;
    ConfigReference<DispatchConfig>& _config;
    ExpeditionStatueService& _statue;
    ShipStatService& _ships;
    PlayerWalletService& _wallet;
    RewardGiverService& _rewards;
    ITimeProvider& _time;
    ITimerService& _timers;
    Random& _random;
    Subscriptions _subscriptions;
};
