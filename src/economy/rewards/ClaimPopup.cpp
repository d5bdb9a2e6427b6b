#include "economy/rewards/ClaimPopup.h"

#include "economy/effects/Confetti.h"
#include "economy/rewards/ClaimCards.h"
#include "engine/ui/Texts.h"
#include "ui/feedback/Blocker.h"
#include "ui/popups/PopupService.h"
#include "ui/texts/Localization.h"
#include "ui/texts/Notation.h"

namespace {
class RewardClaimPopupView : public Popup {
public:
    Button* claim = nullptr;
    Element* ribbon = nullptr;
    Label* adds = nullptr;
    RewardClaimContainer* container = nullptr;
    FIELDS(claim, ribbon, adds, container)
    NEEDS(_popups, _blocker)
    PopupName GetPopupName() const override { return PopupName::RewardClaim; }
    bool EndsPrompts() const override { return true; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
    ILoadingBlocker* _blocker = nullptr;
    Subject<> _claimed;
    RewardClaimContainerPresenter _presenter;
};

void RewardClaimPopupView::Show(const PopupParameters* parameters) {
    const auto& given = dynamic_cast<const RewardClaimPopupParameters&>(*parameters);
    Popup::Show();
    if (!given.LocalizationKey.empty()) ribbon->Part<Label>("label").SetKey(given.LocalizationKey);
    if (!given.PreviewsKey.empty()) adds->SetKey(given.PreviewsKey);
    _subscriptions += claim->clicked.Subscribe([this] {
        _blocker->IgnoreDoubleTap();
        // closes only after the popups of all rewards, for example opening chests
        auto* root = Get<Element>();
        root->untouchable = true;
        _tweens->Fade(*root, 0, 0.14).Unscaled().Then([this] { SetActive(false); });
        _claimed.Raise();
    });
    _subscriptions += _presenter.AllRewardsClaimed.Subscribe([this] { _popups->Hide(*this); });
    container->from = given.From;
    _presenter.Init(*container, given.Rewards, given.PreviewRewards, _claimed, given.OnPurchasePossibleClicked,
                    given.OnPurchaseText);
}

class RewardChanceSlot : public Component {
public:
    Image* icon = nullptr;
    Label *label = nullptr, *value = nullptr;
    FIELDS(icon, label, value)
};
}  // namespace

void RewardsChancesPopupView::Show(const PopupParameters* parameters) {
    Popup::Show();
    for (const RewardChanceData& chance : dynamic_cast<const Parameters&>(*parameters).RewardChances) {
        auto& slot = _templates->Instantiate<RewardChanceSlot>("RewardChanceSlot", slots->Owner(), *_services);
        const RewardData& reward = chance.RewardData;
        slot.icon->SetPicture(_views->GetRewardIcon(reward.RewardType, reward.RewardId));
        slot.icon->tint = _views->GetRewardColour(reward.RewardType, reward.RewardId);
        slot.label->SetText((reward.Amount > 1 ? NotationHelper::ToNotationFloor(reward.Amount) + " × " : "") +
                            _views->GetLocalizedRewardNameWithRarity(reward.RewardType, reward.RewardId));
        const double share = chance.ProbabilityPercent;
        slot.value->SetText(share < 0.005 ? "-"
                                          : NotationHelper::ToDecimal(share, 2) + Texts::Get("GENERIC_PERCENT_SIGN"));
    }
}

void ShowChances(PopupService& popups, std::vector<RewardChanceData> chances) {
    RewardsChancesPopupView::Parameters parameters;
    parameters.RewardChances = std::move(chances);
    popups.Show(PopupName::RewardsChances, parameters);
}

void RegisterRewardViews() {
    Templates::Register<Confetti>("confetti");
    Templates::Register<RewardCardView>("RewardCardView");
    Templates::Register<NamePlate>("NamePlate");
    Templates::Register<RewardClaimContainer>("RewardClaimContainer");
    Templates::Register<RewardClaimPopupView>("RewardClaimPopupView");
    Templates::Register<RewardsChancesPopupView>("RewardsChancesPopupView");
    Templates::Register<RewardChanceSlot>("RewardChanceSlot");
}
