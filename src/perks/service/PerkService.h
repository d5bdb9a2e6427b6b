#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/Rarity.h"
#include "perks/data/PerkTables.h"

class IPerkFactory;
class IPerkHandlerEvents;
class IPerksHandlerService;
class IPerksRepository;
class IWeaponPerkHandler;
class Random;

class PerkEvents {
public:
    /// The player has chosen a perk, or one came along from the level before.
    Subject<PerkType> OnPerkActivated;
};

/// The perks of a fight: those to choose from, those chosen, and those that come from elsewhere.
class IPerkService {
public:
    using Perks = std::vector<const PerkData*>;
    virtual ~IPerkService() = default;
    /// A perk that cannot be made says so to the player, who may choose another one.
    virtual void ActivatePerk(PerkType type, bool isFirstTimeApplied) = 0;
    /// A perk may stand there several times. Throws std::out_of_range for a rarity that is never offered.
    virtual Perks GetAvailablePerksFor(Rarity rarity) const = 0;
    /// From equipment, ship or planet: never offered, never saved, not among the active ones.
    virtual void ActivateExternalPerk(const PerkData& perk) = 0;
    /// The chosen ones, in that order.
    virtual Perks GetAllActivePerks() const = 0;
    /// Brings back what was chosen in the levels before.
    virtual void SetupActivePerks(bool isNewMatch) = 0;
};

class PerkService : public IPerkService {
public:
    static constexpr Rarity OfferedRarities[]{Rarity::Uncommon, Rarity::Rare, Rarity::Epic};
    PerkService(IPerkFactory& factory, IPerksHandlerService& handlers, IPerkHandlerEvents& hooks,
                ConfigReference<PerkConfigAsset>& perks, PerkEvents& events, IPerksRepository& repository)
        : _factory(factory),
          _handlers(handlers),
          _hooks(hooks),
          _perks(perks),
          _events(events),
          _repository(repository) {}
    void Initialize();
    void Dispose();

    void ActivatePerk(PerkType type, bool isFirstTimeApplied) override;
    Perks GetAvailablePerksFor(Rarity rarity) const override;
    void ActivateExternalPerk(const PerkData& perk) override;
    Perks GetAllActivePerks() const override;
    void SetupActivePerks(bool isNewMatch) override;

private:
    template <class F>
    void Offer(std::string_view title, F isMeant);
    /// For any weapon.
    void AddGeneralWeaponPerks();
    /// Once more for each weapon that they fit.
    void AddEquippedWeaponPerks(IWeaponPerkHandler& weapon);
    bool IsUsedUp(const PerkData& perk) const;
    void LogPools(std::string_view title) const;
    Perks& PoolOf(Rarity rarity) { return const_cast<Perks&>(std::as_const(*this).PoolOf(rarity)); }
    const Perks& PoolOf(Rarity rarity) const;

    IPerkFactory& _factory;
    IPerksHandlerService& _handlers;
    IPerkHandlerEvents& _hooks;
    ConfigReference<PerkConfigAsset>& _perks;
    PerkEvents& _events;
    IPerksRepository& _repository;
    OrderedMap<Rarity, Perks> _availablePerks;
    std::vector<std::unique_ptr<GameplayPerk>> _activePerks, _externalPerks;
    Subscriptions _subscriptions;
};

class PerkRarityCalculatorService {
public:
    static constexpr size_t MinimumAvailablePerks = 3;
    PerkRarityCalculatorService(IPerkService& perks, Random& random) : _perks(perks), _random(random) {}
    void Initialize();
    /// Of the next offer. Rarities that cannot fill one are left out.
    Rarity GetRandomRarity();

private:
    IPerkService& _perks;
    Random& _random;
    OrderedMap<Rarity, float> _rarityWeights;
};
