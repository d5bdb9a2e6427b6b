#include "combat/ship/ShipPower.h"

#include "combat/ship/Ship.h"

namespace {
// Parts of the ship are fully visible at these multipliers, which about ten perks of one kind give: of the damage that
// the ship deals or, for protection, survives.
constexpr double MostDrill = 27, MostCriticals = 80, MostProtection = 20, MostWeapons = 550;
constexpr float Contrast = 3;       // higher values dim all parts but the strongest one more
constexpr float LeastShown = 0.5f;  // minimum strength at which the newest perks are shown

/// Returns 1 for `most`, and 0 for bonuses as small as those that planets give.
float ShareOf(double multiplier, double most) {
    constexpr double Least = 1.15;
    return multiplier < Least ? 0 : float(std::log(multiplier) / std::log(most));
}
}  // namespace

ShipPower MeasurePower(const Ship& ship, double weapons) {
    const auto criticals = [](double noCritical, double multiplier) { return 1 + (1 - noCritical) * (multiplier - 1); };
    const double critical = criticals(ship.TotalCriticalRate.Value(), ship.TotalCriticalMultiplier.Value()) /
                            criticals(ship.TotalCriticalRate.Base(), ship.TotalCriticalMultiplier.BaseValue);
    const double speed = ship.TotalSpeed.Value() / std::max(1.0, ship.TotalSpeed.BaseValue);
    const double dodge = ship.DodgeChance.Base() / ship.DodgeChance.Value();
    const double health = ship.TotalMaxHealth.Value() / ship.TotalMaxHealth.Base();
    ShipPower power;
    power.Drill = ShareOf(ship.TrueDamageMultiplier.Value(), MostDrill);
    power.Criticals = ShareOf(critical * speed * speed * dodge, MostCriticals);
    power.Protection = ShareOf(health / ship.DamageReductionMultiplier.Value(), MostProtection);
    power.Weapons = ShareOf(weapons, MostWeapons);
    return power;
}

ShipPower PowerToShow(const ShipPower& power, const ShipPower* before) {
    float most = 0.01f, mostGained = 0.05f;
    for (const auto part : ShipParts) {
        most = std::max(most, power.*part);
        if (before) mostGained = std::max(mostGained, power.*part - before->*part);
    }
    ShipPower shown;
    for (const auto part : ShipParts) {
        const float own = power.*part;
        const bool isNew = before && own - before->*part > 0.5f * mostGained;
        shown.*part = std::min(1.0f, isNew ? std::max(LeastShown, own) : own * std::pow(own / most, Contrast));
    }
    return shown;
}
