#include "perks/kinds/Applier.h"

namespace {
constexpr double Interval = 0.1;

/// The faster the ship, the harder it hits. After it slows down, the best is held for a while.
struct SwiftDamagePerk : BonusPerk {
    SwiftDamagePerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) {
            const float fullSpeed = float(ship.GetBaseSpeed()) * 0.00493f + 4.2668f;  // what its drive comes to
            Lend(ship, PerkStatType::ShipMovementSpeed);
            CompositeDisposable += Every(Interval).Subscribe(
                [this, &ship, fullSpeed] { Follow(ship.GetVelocity().Length() / fullSpeed); });
        });
    }

private:
    void Follow(float speed) {
        if (speed < _speed && _held < Value(PerkStatType::ActivationTime)) {
            _held += Interval;
        } else {
            if (speed < _speed) _held = 0;
            _speed = speed;
        }
        Scale(PerkStatType::ShipDrillTrueDamagePercentage, _speed);
        Scale(PerkStatType::WeaponDamagePercentage, _speed);
    }
    float _speed = 0;  // share of the full speed that counts now
    double _held = 0;
};

/// The way that the ship makes charges its weapons.
struct SpeedConversionPerk : BonusPerk {
    SpeedConversionPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler& ship) {
            Object& view = ship.GetViewContainer();
            CompositeDisposable += Every(Interval).Subscribe([this, &view, last = view.WorldPosition()]() mutable {
                const Vec2 now = view.WorldPosition();
                const double energy = Value(PerkStatType::ShipSpeedConversion) * Distance(last, now);
                last = now;
                for (IWeaponPerkHandler* weapon : Services.Handlers.GetWeaponHandlers())
                    weapon->AddEnergy(energy, true);
            });
        });
    }
};

/// Weapons grow better from second to second, and stay so.
struct WeaponCalibrationPerk : BonusPerk {
    WeaponCalibrationPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        CompositeDisposable += Every(1).Subscribe([this] {
            const double duration = Value(PerkStatType::ActivationTime);
            if (_seconds + 1 <= duration) _seconds++;
            const double part = duration > 0 ? _seconds / duration : 1;
            Scale(PerkStatType::WeaponFireRatePercentage, part);
            Scale(PerkStatType::WeaponDamagePercentage, part);
        });
    }

private:
    double _seconds = 0;
};

/// A stronger drill while no weapon fires.
struct StoredWeaponsPerk : BonusPerk {
    StoredWeaponsPerk(const ::PerkData& data, const PerkServices& services) : BonusPerk(data, services) {
        ForEachShip([this](IShipPerkHandler&) { Look(); });
        ForEachWeapon([this](IWeaponPerkHandler& weapon) {
            CompositeDisposable += weapon.OnActivationChanged().Subscribe([this](bool) { Look(); });
            Look();
        });
    }

private:
    void Look() {
        const bool isFiring = std::ranges::any_of(Services.Handlers.GetWeaponHandlers(),
                                                  [](IWeaponPerkHandler* weapon) { return weapon->IsActive(); });
        Scale(PerkStatType::ShipDrillTrueDamagePercentage, !isFiring);
    }
};
}  // namespace

void OfferSpeedPerks(PerkKinds& kinds) {
    kinds.Add<SwiftDamagePerk>({PerkType::SwiftDamage});
    kinds.Add<SpeedConversionPerk>({PerkType::SpeedConversion});
    kinds.Add<WeaponCalibrationPerk>({PerkType::WeaponCalibration});
    kinds.Add<StoredWeaponsPerk>({PerkType::StoredWeapons});
}
