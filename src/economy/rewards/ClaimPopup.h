#pragma once
#include "economy/rewards/Rewards.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Cards.h"
#include "ui/popups/Popup.h"

class PopupService;
class PromptService;
class RewardViewService;

/// Makes a card show a reward: money in its colour, the rest in the frame of its rarity.
class RewardCardView : public Component {
public:
    Maybe<Element> multiplier;
    Maybe<Label> multiplierText;
    FIELDS(multiplier, multiplierText)
    /// A tap names the reward if `shouldShowToast`.
    void SetReward(const RewardData& reward, const RewardViewService& views, bool shouldShowToast,
                   double multiplier = 1);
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

/// Cards that pop in one after another, then the word that invites to claim them.
class RewardClaimContainer : public Component {
public:
    Element* cards = nullptr;
    Element* claimText = nullptr;
    Maybe<Button> purchase;
    Maybe<Label> purchaseText;
    double rewardInterval = 0.1, rewardAnimDuration = 0.5;
    FIELDS(cards, claimText, purchase, purchaseText, rewardInterval, rewardAnimDuration)
    void Inject(RewardViewService& views, Templates& templates, Container& services, Tweens& tweens) {
        _views = &views, _templates = &templates, _services = &services, _tweens = &tweens;
    }
    void DrawRewards(const std::vector<RewardData>& rewards, const std::vector<PreviewReward>& previews,
                     std::function<void()> onPurchase, const std::string& onPurchaseText);
    /// All cards at once; the sequence is over.
    void SkipRewardSequenceAnimation();
    Subject<> OnClaimScreenSequenceComplete, OnSequenceSkipped;

private:
    RewardCardView& AddCard(const char* view, double delay);
    RewardViewService* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Tweens* _tweens = nullptr;
    std::vector<Tween> _pops;
    Tween _end;
    Subscription _purchase;
};

/// Merges what was given, shows it, and after the player's tap lets each reward play its own way to him.
class RewardClaimContainerPresenter {
public:
    void Init(RewardClaimContainer& container, std::vector<RewardHandler> rewards,
              const std::vector<PreviewReward>& previews, Subject<>& onClaimPressed,
              std::function<void()> onPurchaseClicked, const std::string& onPurchaseText);
    Subject<> AllRewardsClaimed;

private:
    void ShowNext();
    Ref<RewardClaimContainer> _container;
    std::vector<RewardHandler> _queue;
    bool _isComplete = false, _isClaimed = false;
    Subscriptions _subscriptions;
    std::shared_ptr<char> _life = std::make_shared<char>();
};

struct RewardClaimPopupParameters : PopupParameters {
    explicit RewardClaimPopupParameters(std::vector<RewardHandler> rewards, std::string titleKey = {})
        : Rewards(std::move(rewards)), LocalizationKey(std::move(titleKey)) {}
    std::vector<RewardHandler> Rewards;  // given already
    std::vector<PreviewReward> PreviewRewards;
    std::string LocalizationKey;
    std::function<void()> OnPurchasePossibleClicked;
    std::string OnPurchaseText;
};
class RewardClaimPopupView : public Popup {
public:
    Button* claim = nullptr;
    Label* title = nullptr;
    RewardClaimContainer* container = nullptr;
    FIELDS(claim, title, container)
    void Inject(Tweens& tweens, PopupService& popups, PromptService& prompts) {
        Popup::Inject(tweens);
        _popups = &popups, _prompts = &prompts;
    }
    PopupName GetPopupName() const override { return PopupName::RewardClaim; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
    PromptService* _prompts = nullptr;
    Subject<> _claimed;
    RewardClaimContainerPresenter _presenter;
};

/// What may come, and how likely.
class RewardsChancesPopupView : public Popup {
public:
    struct Parameters : PopupParameters {
        std::vector<RewardChanceData> RewardChances;
    };
    Element* slots = nullptr;
    FIELDS(slots)
    void Inject(Tweens& tweens, RewardViewService& views, Templates& templates, Container& services) {
        Popup::Inject(tweens);
        _views = &views, _templates = &templates, _services = &services;
    }
    PopupName GetPopupName() const override { return PopupName::RewardsChances; }
    void Show(const PopupParameters* parameters) override;

private:
    RewardViewService* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};
/// Name, picture and percentage of one of them.
class RewardChanceSlot : public Component {
public:
    Image* icon = nullptr;
    Label *label = nullptr, *value = nullptr;
    FIELDS(icon, label, value)
};
void RegisterRewardViews();
