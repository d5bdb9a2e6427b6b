#pragma once
#include "economy/rewards/RewardCards.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Scroll.h"
#include "ui/popups/Popup.h"

class PopupService;

struct RewardClaimPopupParameters : PopupParameters {
    explicit RewardClaimPopupParameters(std::vector<RewardHandler> rewards, std::string titleKey = {})
        : Rewards(std::move(rewards)), LocalizationKey(std::move(titleKey)) {}
    std::vector<RewardHandler> Rewards;  // given already
    std::vector<PreviewReward> PreviewRewards;
    std::string LocalizationKey;
    std::string PreviewsKey;  // who would have added them; empty: a Premium lane
    std::function<void()> OnPurchasePossibleClicked;
    std::string OnPurchaseText;
    std::optional<Vec2> From;  // on the screen: they fly out of there
};

/// What may come, and how likely.
class RewardsChancesPopupView : public Popup {
public:
    struct Parameters : PopupParameters {
        std::vector<RewardChanceData> RewardChances;
    };
    Element* slots = nullptr;
    FIELDS(slots)
    NEEDS(_views, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::RewardsChances; }
    void Show(const PopupParameters* parameters) override;

private:
    RewardViewService* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};
void ShowChances(PopupService& popups, std::vector<RewardChanceData> chances);
