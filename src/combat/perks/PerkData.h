#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "power/PerkTypes.h"

enum class Rarity : int;
using PerkStats = OrderedMap<PerkStatType, double>;

/// One perk as the tables define it. Whoever offers or applies it only reads it.
struct PerkData {
    PerkType Type = PerkType::Default;
    ::PerkStats PerkStats;
    std::vector<PropertyTag> Tags;               // Weapon: offered only with a weapon that has all the others
    ::Rarity Rarity{};                           // Common
    bool IsUnique = false;                       // taken once, it is not offered again in the run
    std::vector<PerkStatType> OverridableStats;  // which a planet may set, in the order of its values

    /// The stats with a planet's own values in place. What is left over on either side is ignored.
    ::PerkStats CopyOverwrittenParameters(const std::vector<double>& values) const;
};

/// A perk at work. It applies itself in its constructor, to everything that is there and to what comes later.
class GameplayPerk {
public:
    explicit GameplayPerk(const ::PerkData& data) : PerkData(data) {}
    virtual ~GameplayPerk() = default;
    GameplayPerk(const GameplayPerk&) = delete;
    /// At the end of its scene. Bonuses stay: they go with the ship and the weapons that wear them.
    void Cleanup() {
        ExtraCleanup();
        CompositeDisposable.Dispose();
    }
    const ::PerkData PerkData;

protected:
    virtual void ExtraCleanup() {}
    Subscriptions CompositeDisposable;
};
