#pragma once
#include "devtools/GameOption.h"
#include "economy/upgrades/Upgrades.h"

/// The levels of the player's upgrades.
class AddUpgradesOption : public GameOption {
public:
    AddUpgradesOption();
    void Initialize(Container& services) override;
    /// As if both had been entered, and the button pressed.
    void AddUpgrade(UpgradeGroup group, double amount);

private:
    double _amount = 10;
    UpgradeGroup _upgradeGroup = UpgradeGroup::Attack;
    UpgradesService* _upgrades = nullptr;
};
