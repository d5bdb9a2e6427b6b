#include "store/lanes/RewardLaneView.h"

#include "economy/rewards/RewardCards.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Labels.h"
#include "engine/ui/Scroll.h"
#include "store/offers/BuyButton.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

void RewardLanesLevelView::Show(const RewardLane& lane, size_t index, std::function<void(LaneType)> tapped) {
    const std::vector<RewardLaneLevel>& levels = lane.Levels();
    const RewardLaneLevel& level = levels[index];
    const bool isNextOpen = index + 1 < levels.size() && levels[index + 1].IsUnlocked;
    line->colour = level.IsUnlocked ? lit : dark;
    reached->SetActive(!level.IsUnlocked && index > 0 && levels[index - 1].IsUnlocked);
    reached->colour = lit;
    node->tint = level.IsUnlocked ? lit : nodeDark;
    glow->SetActive(level.HasAvailableReward());
    glow->tint = lit;
    separator->SetActive(level.IsUnlocked && !isNextOpen && index + 1 < levels.size());
    number->SetText(lane.Config.CostType == LanesCostType::BattlePoints
                        ? std::to_string(level.Level)
                        : NotationHelper::ToNotationCeiling(level.Cost));
    number->SetColour(level.IsUnlocked ? ink : inkDark);
    static constexpr Rarity frames[]{Rarity::Common, Rarity::Epic, Rarity::Legendary};
    for (const LaneType type : ValuesOf<LaneType>()) {
        const RewardLaneItem& item = level.GetRewardLaneItem(type);
        RewardCardView& card = *reward[size_t(type)];
        card.SetActive(!item.Rewards.empty());
        if (item.Rewards.empty()) continue;
        card.SetReward(item.Rewards[0], *_views, false, 1, frames[int(type)]);
        if (item.State == LanesRewardState::Claimed)
            card.SetAsClaimed();
        else if (item.State == LanesRewardState::Unlocked)
            card.SetAsUnlocked();
        else
            card.TurnOffAllStates();
        if (item.State != LanesRewardState::Claimed) card.OverrideButtonClick([tapped, type] { tapped(type); });
        if (type != LaneType::Normal) lock[size_t(type) - 1]->SetActive(lane.CanBuy(type));
    }
}

void RewardLaneView::Init(RewardLane& lane) {
    _lane = &lane;
    _changed = lane.OnStateChanged.Subscribe([this] { Redraw(); });
    const LaneType types[]{LaneType::Premium, LaneType::PremiumPlus};
    for (size_t i = 0; i < head.size(); i++) {
        const int discount = i == 0 ? lane.Config.PremiumDiscount : lane.Config.PremiumPlusDiscount;
        head[i]->Part<Element>("discount").SetActive(discount > 0);
        head[i]->Part<Element>("discount").Part<Label>("label").SetText(Format("+{0}%", {discount}));
        if (auto* sale = head[i]->Part<Element>("buy").Get<IapButtonView>()) sale->Init(lane.GetProductId(types[i]));
    }
    levels->Show(int(lane.Levels().size()), [this](Object& card, int index) {
        card.Get<RewardLanesLevelView>()->Show(*_lane, size_t(index), [this, index](LaneType type) {
            OnRewardClicked.Raise({size_t(index), type});
        });
    });
    Redraw();
    levels->ScrollToCard(int(lane.GetFocusLevelIndex()), 0);
}

void RewardLaneView::Redraw() {
    head[0]->Part<Element>("buy").SetActive(_isSelling && _lane->CanBuy(LaneType::Premium));
    head[1]->Part<Element>("buy").SetActive(_isSelling && _lane->CanBuy(LaneType::PremiumPlus));
    levels->Refresh();
}

void RewardLaneView::StopSelling() {
    _isSelling = false;
    Redraw();
}

void RegisterLanes() {
    Templates::Register<RewardLanesLevelView>("RewardLanesLevelView");
    Templates::Register<RewardLaneView>("RewardLaneView");
}
