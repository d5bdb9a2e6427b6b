#pragma once
#include "engine/core/Container.h"
#include "engine/core/Enum.h"
#include "engine/core/Stream.h"

class Upgrade;
class UpgradesService;

/// What upgrades raise. The first ten are for the skill trees; guilds raise some of them, and all of the rest.
ENUM(UpgradeType, Damage, Defence, Health, MovementSpeed, AntiBounce, ResourceIncome, MoneySiphon, HealthSiphon,
     CriticalRate, CriticalDamage, BossFightDamage, BossFightDamageReduction, PilotFightDamage,
     PilotFightDamageReduction, AlienFightDamage, AlienFightDamageReduction, GuildBossFightDamage,
     GuildBossFightDamageReduction)

/// The bonuses of a skill tree: damage, defence, health and speed as points, the rest as whole percent. The event modes
/// bind their own, over their own trees.
class IUpgradeStatAggregator {
public:
    virtual ~IUpgradeStatAggregator() = default;
    /// Throws std::logic_error for what a skill tree does not raise.
    virtual double GetStatBonus(UpgradeType type) const = 0;
};

/// The game's own tree. It reads the levels at each question; locked upgrades count with what their level gives.
class UpgradeStatAggregator : public IUpgradeStatAggregator {
public:
    explicit UpgradeStatAggregator(UpgradesService& upgrades) : _upgrades(upgrades) {}
    void Initialize();
    double GetStatBonus(UpgradeType type) const override;

private:
    UpgradesService& _upgrades;
    std::array<std::vector<std::shared_ptr<const Upgrade>>, 10> _byType;
};

/// What the player's guild has built together. Guilds bind it; without one everything is 0.
class IGuildUpgradeValues {
public:
    virtual ~IGuildUpgradeValues() = default;
    /// At the present level; none for an id that the guilds' tree lacks.
    virtual std::optional<double> GetCurrentUpgradeValue(const std::string& upgradeId) const = 0;
    virtual const Stream<>& OnGuildAllUpgradesUpdated() const = 0;
};

/// The guild's bonuses, all in whole percent: also those for damage, defence and health.
class GuildUpgradeStatAggregator {
public:
    explicit GuildUpgradeStatAggregator(IGuildUpgradeValues* guilds) : _guilds(guilds) {}
    /// Throws std::logic_error for what guilds do not raise.
    double GetStatBonus(UpgradeType type) const;

private:
    IGuildUpgradeValues* _guilds;
    mutable std::vector<std::string> _missing;
};
