#pragma once
#include "economy/rewards/Rewards.h"
#include "economy/unlocks/MonthlyCards.h"

/// What others lend to all fights. It is not saved: whoever lends something says so at each start.
class AdventuresBonusContainer {
public:
    /// So many more tickets a day, in place of what this source gave before.
    void SetBonusTicketAmount(std::string_view source, int amount) { _tickets[std::string(source)] = amount; }
    int GetBonusTicketAmount() const;
    bool IsX2TimeScaleBonusAvailable = false;

private:
    OrderedMap<std::string, int> _tickets;
};

/// What one monthly card adds to a fight's rewards, or would add.
struct MonthlyPassBonusRewards {
    bool IsMonthlyPassActive = false;
    std::vector<RewardData> BonusRewards;
};

/// Monthly cards add to the parts that fights pay, and to nothing else.
class AdventuresRewardService {
public:
    explicit AdventuresRewardService(const IMonthlyPassQuery& cards) : _cards(cards) {}
    /// With all that the player's cards add.
    std::vector<RewardData> ApplyRewardMultipliers(std::vector<RewardData> rewards) const;
    double GetRewardMultiplier(const RewardData& reward) const;
    MonthlyPassBonusRewards GetBonusRewards(MonthlyPassCardType card, const std::vector<RewardData>& rewards) const;
    /// What cards that the player lacks would have added.
    std::vector<PreviewReward> GetPreviewRewards(const std::vector<RewardData>& rewards) const;

private:
    const IMonthlyPassQuery& _cards;
};
