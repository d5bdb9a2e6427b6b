#pragma once
#include "combat/effects/VfxEvents.h"
#include "combat/perks/PerkHandlers.h"
#include "combat/perks/PerkHooks.h"
#include "perks/service/PerkFactory.h"

/// What most perks are made of: it reaches the ships and weapons that are there as well as those that come later, and
/// keeps the sources of the bonuses that it lends them. Which stat goes where stands in one table, in Applier.cpp.
class BonusPerk : public GameplayPerk {
protected:
    BonusPerk(const ::PerkData& data, const PerkServices& services)
        : GameplayPerk(data), Services(services), SourceName(NameOf(data.Type)) {}

    using ShipAction = std::function<void(IShipPerkHandler&)>;
    using WeaponAction = std::function<void(IWeaponPerkHandler&)>;
    void ForEachShip(ShipAction action);
    void ForEachWeapon(WeaponAction action);
    /// Those that have one of the perk's tags.
    void ForEachMatchingWeapon(WeaponAction action);

    bool Has(PerkStatType stat) const { return PerkData.PerkStats.Contains(stat); }
    /// 0 if the perk has none.
    double Value(PerkStatType stat) const { return PerkData.PerkStats.Get(stat); }
    double Share(PerkStatType stat) const { return Value(stat) / 100; }

    /// For the rest of the scene: all the perk has for a ship or a weapon, or just one stat of it.
    void Lend(IShipPerkHandler& ship);
    void Lend(IWeaponPerkHandler& weapon);
    void Lend(IShipPerkHandler& ship, PerkStatType stat);
    void Lend(IWeaponPerkHandler& weapon, PerkStatType stat);
    /// For a bonus that follows the fight: this part of the stat's full value, on all ships or all weapons. Whoever
    /// came since the last call gets it now.
    void Scale(PerkStatType stat, double part);
    /// A source of its own, kept as long as the perk.
    Stat<double>& NewSource(double value);

    const PerkServices Services;
    std::string SourceName;  // for the log

private:
    struct Scaled {
        Stat<double>* Source = nullptr;
        size_t Reached = 0;  // handlers only ever get more
    };
    std::vector<std::unique_ptr<Stat<double>>> _sources;
    OrderedMap<PerkStatType, Scaled> _scaled;
};

/// The icon of a perk whose effect runs. There is one at a time, and it goes with the perk.
class StatusIcon {
public:
    StatusIcon() = default;
    StatusIcon(const StatusIcon&) = delete;
    ~StatusIcon() { Hide(); }
    /// Without a progress it stays until it is hidden. Nothing happens while it is shown.
    void Show(IVfxEvents& vfx, PerkType type, std::function<float()> progress = {});
    void Hide();
    bool IsShown() const { return _source != nullptr; }

private:
    std::shared_ptr<StatusDataProgressSource> _source;
};
