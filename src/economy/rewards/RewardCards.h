#pragma once
#include "economy/rewards/Rarity.h"
#include "economy/rewards/Rewards.h"
#include "engine/ui/Cards.h"

class RewardViewService;

/// A rarity written as a reward's view tells it, by name or by number. What has none, or one that no card knows, is
/// common, with a line in the log.
Rarity RarityOfCard(std::string_view text);

/// Makes a card show a reward: money in its colour, the rest in the frame of its rarity.
class RewardCardView : public Component {
public:
    Maybe<Element> multiplier;
    FIELDS(multiplier)
    /// A tap names the reward if `shouldShowToast`. A feature may give all of its cards one rarity; Unique leaves each
    /// reward its own.
    void SetReward(const RewardData& reward, const RewardViewService& views, bool shouldShowToast,
                   double multiplier = 1, Rarity featureRarity = Rarity::Unique);
    void SetAsClaimed() { Card().state = CardState::Taken; }
    void SetAsUnlocked() { Card().state = CardState::Selected; }
    void SetAsLocked() { Card().state = CardState::Locked; }
    void TurnOffAllStates() { Card().state = CardState::Open; }
    void OverrideButtonClick(std::function<void()> action);
    void OverrideText(double number);
    void OverrideText(std::string_view text) { Card().amount = text; }

private:
    ItemCard& Card() const { return *Get<ItemCard>(); }
    Subscription _click;
};

/// One reward on each card of a layout; the cards that are left go out of sight.
void FillCards(const std::vector<RewardCardView*>& cards, const std::vector<RewardData>& rewards,
               const RewardViewService& views);

/// What a reward is called, and below that its rarity, in the rarity's colour.
class NamePlate : public Component {
public:
    Label *name = nullptr, *rarity = nullptr;
    FIELDS(name, rarity)
    NEEDS(_views)
    void Show(RewardType type, const std::string& id);

private:
    RewardViewService* _views = nullptr;
};

/// Which card shows what a player could have won, by where it comes from: "shared_premium".
struct PreviewRewardCardConfig {
    OrderedMap<std::string, std::string> Cards;
    FIELDS(Cards)
    /// Null, with a line in the log, for an unknown source.
    const std::string* GetRewardCardBySourceId(const std::string& id) const;
};
