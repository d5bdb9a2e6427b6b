#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/RewardCards.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Scroll.h"
#include "ui/popups/Popup.h"

class PopupService;
/// Cards that pop in one after another, then the word that invites to claim them. With a place for a hero, the best
/// reward stands there, larger, with its name and rarity, unless it is money.
class RewardClaimContainer : public Component {
public:
    Grid* cards = nullptr;
    Element* claimText = nullptr;
    Maybe<Button> purchase;
    Maybe<Label> purchaseText;
    Maybe<ScrollView> scroll;  // around the cards
    Maybe<Element> hero;
    Maybe<Label> heroName, heroRarity;
    double rewardInterval = 0.1, rewardAnimDuration = 0.5;
    FIELDS(cards, claimText, purchase, purchaseText, scroll, hero, heroName, heroRarity, rewardInterval,
           rewardAnimDuration)
    NEEDS(_views, _previewCards, _templates, _services, _tweens)
    void DrawRewards(const std::vector<RewardData>& rewards, const std::vector<PreviewReward>& previews,
                     std::function<void()> onPurchase, const std::string& onPurchaseText);
    /// All cards at once; the sequence is over.
    void SkipRewardSequenceAnimation();
    Subject<> OnClaimScreenSequenceComplete, OnSequenceSkipped;

private:
    RewardCardView& AddCard(std::string_view view, Element& parent, float side, double delay);
    void Arrived(Object& card);
    void ShowHero(const RewardData& reward);
    RewardViewService* _views = nullptr;
    ConfigReference<PreviewRewardCardConfig>* _previewCards = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Tweens* _tweens = nullptr;
    std::vector<Tween> _pops;
    Tween _end;
    bool _isSkipped = false;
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
    Element* ribbon = nullptr;
    RewardClaimContainer* container = nullptr;
    FIELDS(claim, ribbon, container)
    NEEDS(_popups)
    PopupName GetPopupName() const override { return PopupName::RewardClaim; }
    bool EndsPrompts() const override { return true; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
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
    NEEDS(_views, _templates, _services)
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
