#pragma once
#include <deque>

#include "backend/guilds/GuildRecords.h"

/// One upgrade that the members of a guild pay for together.
class GuildUpgrade {
public:
    enum class State { Locked, InProgress, Completed };
    /// What it gives, and what it takes to get there, at each level from 0 on.
    GuildUpgrade(std::string id, std::vector<double> values, std::vector<int> donations)
        : Id(std::move(id)), _values(std::move(values)), _donations(std::move(donations)) {}
    const std::string Id;

    int Level() const { return _level; }
    int MaxLevel() const { return int(_values.size()) - 1; }
    double DonationProgress() const { return _progress; }
    bool IsAtMaxLevel() const { return _level >= MaxLevel(); }
    double GetCurrentUpgradeValue() const { return At(_values, _level); }
    double GetNextUpgradeValue() const { return At(_values, _level + 1); }
    double GetNextDonationMaxProgress() const { return At(_donations, _level + 1); }
    /// Open once all that stand before it are completed.
    State GetState() const;
    bool IsCompleted() const { return GetState() == State::Completed; }

    const std::vector<const GuildUpgrade*>& Before() const { return _before; }
    void FillUnlockData(std::vector<const GuildUpgrade*> before) { _before = std::move(before); }
    /// What it cannot have counts as the nearest that it can.
    void Update(int level, double progress) {
        _level = std::clamp(level, 0, std::max(MaxLevel(), 0));
        _progress = std::clamp(progress, 0.0, GetNextDonationMaxProgress());
    }

private:
    template <class N>
    static double At(const std::vector<N>& table, int level) {
        return table.empty() ? 0 : table[std::min(size_t(level), table.size() - 1)];
    }
    std::vector<double> _values;
    std::vector<int> _donations;
    std::vector<const GuildUpgrade*> _before;
    int _level = 0;
    double _progress = 0;
};

/// The whole tree, and what the player may still give.
class GuildUpgrades {
public:
    GuildUpgrades(const Clock& clock, std::deque<GuildUpgrade> upgrades)
        : _clock(clock), _upgrades(std::move(upgrades)) {}
    const std::deque<GuildUpgrade>& Upgrades() const { return _upgrades; }
    /// Null for an id that the tables lack.
    const GuildUpgrade* Find(std::string_view id) const;
    /// What the server tells replaces what was known; what it leaves out stays.
    void Update(const GuildUpgradeTree& tree);
    /// The guild was left. What the player gave today still counts.
    void Reset();

    int64_t DonationLimitResetMs() const;
    bool HasReachedMaxDonations() const {
        return _donations.userDonationsCount >= _donations.userDonationsMax && DonationLimitResetMs() > 0;
    }

private:
    const Clock& _clock;
    std::deque<GuildUpgrade> _upgrades;
    UserDonations _donations{.userDonationsMax = 20};
    double _toldAt = 0;
};
