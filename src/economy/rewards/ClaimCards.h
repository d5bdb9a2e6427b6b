#pragma once
#include "app/config/ConfigReference.h"
#include "economy/rewards/RewardCards.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Scroll.h"

/// Cards that pop in one after another, then the word that invites to claim them. With a place for a hero, the best
/// reward stands there, larger, with its name and rarity, unless it is money beside others. `more` holds what a
/// purchase would add.
class RewardClaimContainer : public Component {
public:
    Grid* cards = nullptr;
    Element* claimText = nullptr;
    Maybe<Element> more, previews;
    Maybe<Button> purchase;
    Maybe<Label> purchaseText;
    Maybe<ScrollView> scroll;  // around the cards
    Maybe<Element> hero;
    Maybe<NamePlate> heroName;
    double rewardInterval = 0.1, rewardAnimDuration = 0.5;
    FIELDS(cards, claimText, more, previews, purchase, purchaseText, scroll, hero, heroName, rewardInterval,
           rewardAnimDuration)
    NEEDS(_views, _previewCards, _templates, _services, _tweens)
    std::optional<Vec2> from;  // on the screen: the cards fly out of there
    void DrawRewards(const std::vector<RewardData>& rewards, const std::vector<PreviewReward>& possible,
                     std::function<void()> onPurchase, const std::string& onPurchaseText);
    /// All cards at once; the sequence is over.
    void SkipRewardSequenceAnimation();
    Subject<> OnClaimScreenSequenceComplete, OnSequenceSkipped;

private:
    RewardCardView& AddCard(std::string_view view, Element& parent, float side, double delay);
    void Arrived(Object& card);
    void FlyIn(Element& card);
    void ShowHero(const RewardData& reward);
    void ShowPreviews(const std::vector<PreviewReward>& rewards, double& delay);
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
    void Init(RewardClaimContainer& container, const std::vector<RewardHandler>& rewards,
              const std::vector<PreviewReward>& previews, Subject<>& onClaimPressed,
              std::function<void()> onPurchaseClicked, const std::string& onPurchaseText);
    Subject<> AllRewardsClaimed;

private:
    void Queue(const std::vector<RewardHandler>& rewards);
    void ShowNext();
    Ref<RewardClaimContainer> _container;
    std::vector<RewardHandler> _queue;
    bool _isComplete = false, _isClaimed = false;
    Subscriptions _subscriptions;
    std::shared_ptr<char> _life = std::make_shared<char>();
};
