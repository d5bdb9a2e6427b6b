#pragma once
#include "combat/enemies/Pathfinding.h"
#include "drilling/stones/PlanetObjects.h"
#include "economy/wallet/Wallet.h"

class Object;
class IShipStatsProxy;
class LifetimeBoosterService;

/// A stone as it is seen.
class IHarvestResourceView {
public:
    virtual ~IHarvestResourceView() = default;
    /// After each hit, and when it comes into view.
    virtual void OnHealthChanged() = 0;
    virtual void Unload() = 0;
    virtual Object& GetTransform() = 0;
    virtual void Hide() = 0;
};
/// Which stone an object of the scene stands for. Null for all other things.
class IResourcesStorage {
public:
    virtual ~IResourcesStorage() = default;
    virtual Resource* TransformToResource(const Object& hit) = 0;
    virtual IHarvestResourceView* ResourceToView(const Resource& resource) = 0;
};

struct HarvestResult {
    ::Resource* Resource = nullptr;  // none if it was no living stone
    double DamageTaken = 0;
};

/// A stone is broken, and this is what it paid in all.
struct StoneMinedEvent {
    Vec2 Position;
    ResourceType Type;
    double Amount;
};
class ResourceHarvestEvents {
public:
    Subject<StoneMinedEvent> OnStoneMined;
    /// The deepest ring so far of which a stone broke.
    Subject<int> OnLayerReached;
    Subject<> ResourceDestroyed, CoreDestroyed;
};

/// Mining. Whoever settles a hit on a stone or the core passes it on here.
class IResourceHarvestService {
public:
    virtual ~IResourceHarvestService() = default;
    using Amounts = OrderedMap<ResourceType, double>;
    /// Pays into the wallet.
    virtual void HarvestBuffer(const Amounts& amounts) = 0;
    /// What the level has brought since the last time.
    virtual void HarvestLevelBuffer() = 0;
    /// The damage as the core reports it. A core that breaks also pays all that its stones still hold.
    virtual double HarvestCore(Core* core, double damage) = 0;
    virtual HarvestResult HarvestResource(const Object& hit, double damage) = 0;
    /// The planet tells what its stones hold.
    virtual void IncreaseResourceCount(ResourceType type, double amount) = 0;
    virtual void RegisterResourceStorage(IResourcesStorage* storage) = 0;
    virtual void RegisterPathfinding(IPathfinding* pathfinding) = 0;
    virtual Resource* GetResource(const Object& target) = 0;
};
/// The run's counters: what the player owns, and what the level has brought so far.
class IRuntimeResourceWallet {
public:
    virtual ~IRuntimeResourceWallet() = default;
    /// At most once a frame for each currency. The wallet has its own stream.
    Subject<CurrencyCollectedEvent> OnCurrencyCollected;
    virtual double GetResourceAmount(ResourceType type) const = 0;
    virtual double GetCoinsAmount() const = 0;
};

class ResourceHarvestService : public IResourceHarvestService, public IRuntimeResourceWallet {
public:
    static constexpr const char* Source = "ResourceHarvest";
    ResourceHarvestService(PlayerWalletEvents& walletEvents, PlayerWalletService& wallet,
                           LifetimeBoosterService& boosters, ResourceHarvestEvents& events, IShipStatsProxy& stats)
        : _walletEvents(walletEvents), _wallet(wallet), _boosters(boosters), _events(events), _stats(stats) {}
    void Initialize();
    void LateTick();

    void HarvestBuffer(const Amounts& amounts) override;
    void HarvestLevelBuffer() override;
    double HarvestCore(Core* core, double damage) override;
    HarvestResult HarvestResource(const Object& hit, double damage) override;
    void IncreaseResourceCount(ResourceType type, double amount) override { _unmined[type] += amount; }
    void RegisterResourceStorage(IResourcesStorage* storage) override { _storage = storage; }
    void RegisterPathfinding(IPathfinding* pathfinding) override { _pathfinding = pathfinding; }
    Resource* GetResource(const Object& target) override;

    double GetResourceAmount(ResourceType type) const override;
    double GetCoinsAmount() const override { return _wallet.GetCoinsAmount() + _coins; }

private:
    void Add(ResourceType type, double amount);
    double CoinsSiphon() const;
    PlayerWalletEvents& _walletEvents;
    PlayerWalletService& _wallet;
    LifetimeBoosterService& _boosters;
    ResourceHarvestEvents& _events;
    IShipStatsProxy& _stats;
    IResourcesStorage* _storage = nullptr;
    IPathfinding* _pathfinding = nullptr;
    Amounts _frame, _level;
    Amounts _unmined;  // what the level's stones still hold, before the ship's income
    double _coins = 0, _income = 0;
    int _maxLayer = 0;
};

void InstallResourceHarvest(Container& container);
