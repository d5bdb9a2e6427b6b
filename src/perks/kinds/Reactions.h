#pragma once
#include "perks/kinds/Applier.h"

/// What perks share that answer a blow: an explosion, a shield.
class ReactingPerk : public BonusPerk {
protected:
    using BonusPerk::BonusPerk;
    /// The drill destroyed something.
    void OnKill(std::function<void(const TargetDestroyedByDrillData&)> answer);
    void OnCriticalHit(std::function<void(const CriticalHitData&)> answer);
    /// Throws the dice for the perk's chance.
    bool IsLucky() const;

    /// Hurts all that is near. Each one that dies of it heals the ship as much as the drill's own victim did.
    void Explode(IShipPerkHandler& ship, Vec2 at, double siphonedHealth) const;
    /// A layer of the perk's share of the full health.
    void GiveShield(IShipPerkHandler& ship);
    /// What is left of the last one.
    double ShieldLeft() const { return _shields.empty() ? 0 : _shields.back()->Value; }

private:
    std::vector<std::unique_ptr<StatMaxDouble>> _shields;  // a ship may still wear the rest of an older one
};

/// Its bonuses hold for some seconds after their last cause.
class BoostPerk : public ReactingPerk {
protected:
    BoostPerk(const ::PerkData& data, const PerkServices& services, double seconds)
        : ReactingPerk(data, services), _seconds(seconds) {}
    /// Begins, or begins anew to count.
    void Boost();
    bool IsBoosted() const { return _watch.IsLive(); }
    /// From 0, just begun, to 1, over.
    float Progress() const;
    /// All bonuses to this part of their full value.
    virtual void SetBonuses(double part);
    /// At the beginning, in each frame, and at 1 for the last time.
    virtual void Show(float /*progress*/) {}
    void ExtraCleanup() override { _watch.End(); }

private:
    const double _seconds;
    double _begin = 0;
    Subscription _watch;
};

/// A boost with an icon that tells how long it still holds. It needs all three of its values.
class DamageBoostPerk : public BoostPerk {
protected:
    DamageBoostPerk(const ::PerkData& data, const PerkServices& services, const Stream<>& cause);
    void Show(float progress) override;

private:
    StatusIcon _icon;
};
