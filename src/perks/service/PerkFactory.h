#pragma once
#include "combat/perks/PerkData.h"

class IPerkHandlerEvents;
class IPerksHandlerService;
class IPerksRepository;
class IVfxEvents;
class IWeaponDamageResolver;
class IWeaponTargetResolver;
struct GameMode;

/// What perks work with. `IsFirstTimeApplied` is false when a perk is made again in the next level, or for a run that
/// goes on: what it does once must not happen twice.
struct PerkServices {
    IPerksHandlerService& Handlers;
    IPerkHandlerEvents& Events;
    IVfxEvents& Vfx;
    IWeaponTargetResolver& Targets;
    IWeaponDamageResolver& Damage;
    IPerksRepository& Repository;
    Random& Dice;
    bool IsFirstTimeApplied = true;
};

/// Which class serves which kind. Each file of src/perks/kinds offers its own, in a function that PerkFactory.cpp
/// calls:
///
///     void OfferDrillPerks(PerkKinds& kinds) {
///         kinds.Add<KillStreakPerk>({PerkType::KillStreak});
///     }
class PerkKinds {
public:
    /// T is made from (const PerkData&, const PerkServices&).
    template <class T>
    void Add(std::initializer_list<PerkType> types) {
        for (const PerkType type : types)
            _makers[type] = [](const PerkData& data, const PerkServices& services) -> std::unique_ptr<GameplayPerk> {
                return std::make_unique<T>(data, services);
            };
    }
    using Maker = std::unique_ptr<GameplayPerk> (*)(const PerkData&, const PerkServices&);
    Maker Find(PerkType type) const {
        const auto found = _makers.find(type);
        return found == _makers.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<PerkType, Maker> _makers;
};
void OfferStatPerks(PerkKinds& kinds);
void OfferFireModePerks(PerkKinds& kinds);
void OfferHealthPerks(PerkKinds& kinds);
void OfferShieldPerks(PerkKinds& kinds);
void OfferDrillPerks(PerkKinds& kinds);
void OfferSpeedPerks(PerkKinds& kinds);
void OfferCriticalPerks(PerkKinds& kinds);
void OfferCorePerks(PerkKinds& kinds);

/// A perk that no class serves.
struct UnknownPerk : std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};

class IPerkFactory {
public:
    virtual ~IPerkFactory() = default;
    /// False also for what would do nothing in this fight.
    virtual bool CanGenerate(PerkType type) const = 0;
    /// Throws UnknownPerk.
    virtual std::unique_ptr<GameplayPerk> GeneratePerk(const PerkData& data, bool isFirstTimeApplied) = 0;
};
class PerkFactory : public IPerkFactory {
public:
    PerkFactory(IPerksHandlerService& handlers, IPerkHandlerEvents& events, IVfxEvents& vfx,
                IWeaponTargetResolver& targets, IWeaponDamageResolver& damage, IPerksRepository& repository,
                Random& random, const GameMode& mode)
        : _services{handlers, events, vfx, targets, damage, repository, random}, _mode(mode) {}
    bool CanGenerate(PerkType type) const override;
    std::unique_ptr<GameplayPerk> GeneratePerk(const PerkData& data, bool isFirstTimeApplied) override;

private:
    PerkServices _services;
    const GameMode& _mode;
};
