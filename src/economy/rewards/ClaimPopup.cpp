#include "economy/rewards/ClaimPopup.h"

#include "app/kernel/Kernel.h"
#include "ui/audio/Audio.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/PopupService.h"
#include "ui/prompts/PromptService.h"
#include "ui/texts/Localization.h"

// ---- a card

void RewardCardView::SetReward(const RewardData& reward, const RewardViewService& views, bool shouldShowToast,
                               double factor) {
    const std::string& id = reward.RewardId;
    const std::string icon = views.GetRewardIcon(reward.RewardType, id);
    std::string rarity = views.GetRewardRarity(reward.RewardType, id);
    if (const auto number = ParseInt(rarity)) rarity = NameOf(Rarity(*number));
    if (rarity.empty() && reward.RewardType == RewardType::Resource)
        Card().ShowMoney(icon, views.GetRewardColour(reward.RewardType, id));
    else
        Card().Show(icon, rarity.empty() ? "Common" : rarity);
    if (reward.RewardType == RewardType::Item)
        OverrideText(views.GetLocalizedRewardRarity(reward.RewardType, id));
    else
        OverrideText(reward.Amount);
    if (multiplier) multiplier->SetActive(factor > 1);
    if (multiplierText) multiplierText->SetText(Format("x{0}", {factor}));
    OverrideButtonClick(nullptr);
    if (shouldShowToast)
        OverrideButtonClick(
            [name = views.GetLocalizedRewardNameWithRarity(reward.RewardType, id)] { ToastHelper::Show(name); });
}
void RewardCardView::OverrideButtonClick(std::function<void()> action) {
    _click.End();
    if (action) _click = Card().clicked.Subscribe(std::move(action));
}
void RewardCardView::OverrideText(double number) { OverrideText(NotationHelper::ToNotationFloor(number)); }
// ---- many cards

RewardCardView& RewardClaimContainer::AddCard(const char* view, double delay) {
    auto& card = _templates->Instantiate<RewardCardView>(view, cards->Owner(), *_services);
    card.TurnOffAllStates();
    Object& object = card.Owner();
    object.SetScale(0);
    _pops.push_back(_tweens->Scale(object, 1, rewardAnimDuration).With(Ease::BackOut).After(delay).Unscaled());
    return card;
}

void RewardClaimContainer::DrawRewards(const std::vector<RewardData>& rewards,
                                       const std::vector<PreviewReward>& previews, std::function<void()> onPurchase,
                                       const std::string& onPurchaseText) {
    claimText->Owner().SetScale(0);
    double delay = 0;
    for (const RewardData& reward : rewards) {
        const int copies =
            reward.RewardType == RewardType::Item ? std::clamp(int(std::ceil(reward.Amount)), 1, 200) : 1;
        for (int i = 0; i < copies; i++, delay += rewardInterval)
            AddCard("RewardCardView", delay).SetReward(reward, *_views, true);
    }
    for (const PreviewReward& preview : previews) {
        RewardCardView& card = AddCard("RewardCardView", delay);
        card.SetReward(preview.RewardData, *_views, true);
        card.SetAsLocked();
        delay += rewardInterval;
    }
    if (purchase) {
        purchase->SetActive(onPurchase != nullptr);
        if (onPurchase) _purchase = purchase->clicked.Subscribe(onPurchase);
    }
    if (purchaseText) purchaseText->SetText(onPurchaseText);
    const double all = rewards.empty() && previews.empty() ? 0.01 : delay - rewardInterval + rewardAnimDuration;
    _end = _tweens->Play(&Owner(), all, [](float) {}).Unscaled().Then([this] {
        _tweens->Scale(claimText->Owner(), 1, rewardAnimDuration).With(Ease::QuadOut).Unscaled();
        OnClaimScreenSequenceComplete.Raise();
    });
    AudioHelper::Play(AudioIds::RewardUnlock);
}

void RewardClaimContainer::SkipRewardSequenceAnimation() {
    OnSequenceSkipped.Raise();
    for (Tween& pop : _pops) pop.Complete();
    _end.Complete();
}

// ---- from a list of gifts to a screen

void RewardClaimContainerPresenter::Init(RewardClaimContainer& container, std::vector<RewardHandler> rewards,
                                         const std::vector<PreviewReward>& previews, Subject<>& onClaimPressed,
                                         std::function<void()> onPurchaseClicked, const std::string& onPurchaseText) {
    _container = container;
    for (RewardHandler& reward : rewards) {
        if (!reward) continue;
        const auto same = std::find_if(_queue.begin(), _queue.end(), [&](const RewardHandler& other) {
            return other->RewardData().RewardId == reward->RewardData().RewardId;
        });
        if (same == _queue.end())
            _queue.push_back(reward);
        else
            (*same)->Merge(*reward);
    }
    const auto key = [](const RewardHandler& reward) {
        const std::string& id = reward->RewardData().RewardId;
        if (reward->HandlerType() != RewardType::Item) return id;
        const size_t at = id.find("_r");
        return at == std::string::npos ? "" : id.substr(at + 2, id.find("_r", at + 2) - at - 2);
    };
    std::stable_sort(_queue.begin(), _queue.end(), [&](const RewardHandler& a, const RewardHandler& b) {
        if (a->HandlerType() != b->HandlerType()) return a->HandlerType() > b->HandlerType();
        return key(a) > key(b);
    });

    std::vector<PreviewReward> stacked;
    for (const PreviewReward& preview : previews) {
        const auto same = std::find_if(stacked.begin(), stacked.end(), [&](const PreviewReward& other) {
            return other.SourceId == preview.SourceId && other.RewardData.RewardType == preview.RewardData.RewardType &&
                   other.RewardData.RewardId == preview.RewardData.RewardId;
        });
        if (same == stacked.end())
            stacked.push_back(preview);
        else
            same->RewardData.Amount += preview.RewardData.Amount;
    }

    // what the cards show: of some chests and of artifacts what was in them
    std::vector<RewardData> shown;
    for (const RewardHandler& reward : _queue) {
        const std::string& id = reward->RewardData().RewardId;
        const bool isOpen = reward->HandlerType() == RewardType::Artifact || id == "BlueprintChest1" ||
                            id == "ShipCardChest1" || id == "BlueprintChest2";
        for (const RewardData& part : isOpen ? reward->GetGeneratedRewardData() : std::vector{reward->RewardData()}) {
            const auto same = std::find_if(shown.begin(), shown.end(), [&](const RewardData& other) {
                return other.RewardType == part.RewardType && other.RewardId == part.RewardId;
            });
            if (same == shown.end())
                shown.push_back(part);
            else
                same->Amount += part.Amount;
        }
    }
    std::stable_sort(shown.begin(), shown.end(),
                     [](const RewardData& a, const RewardData& b) { return RewardDataComparer::Compare(a, b) < 0; });

    _subscriptions += container.OnClaimScreenSequenceComplete.Subscribe([this] { _isComplete = true; });
    _subscriptions += onClaimPressed.Subscribe([this] {
        if (std::exchange(_isClaimed, true)) return;
        if (!_isComplete && _container) _container->SkipRewardSequenceAnimation();
        ShowNext();
    });
    container.DrawRewards(shown, stacked, std::move(onPurchaseClicked), onPurchaseText);
}

void RewardClaimContainerPresenter::ShowNext() {
    // the cards of items were their presentation
    while (!_queue.empty() && _queue.front()->HandlerType() == RewardType::Item) _queue.erase(_queue.begin());
    if (_queue.empty()) return AllRewardsClaimed.Raise();
    const RewardHandler next = _queue.front();
    _queue.erase(_queue.begin());
    next->Animate([this, alive = std::weak_ptr<char>(_life)] {
        if (!alive.expired()) ShowNext();
    });
}

void RewardClaimPopupView::Show(const PopupParameters* parameters) {
    const auto& given = dynamic_cast<const RewardClaimPopupParameters&>(*parameters);
    _prompts->CancelTriggerPromptQueue();
    Popup::Show();
    if (!given.LocalizationKey.empty()) title->SetKey(given.LocalizationKey);
    _subscriptions += claim->clicked.Subscribe([this] {
        SetActive(false);
        _claimed.Raise();
    });
    _subscriptions += _presenter.AllRewardsClaimed.Subscribe([this] { _popups->Hide(*this); });
    _presenter.Init(*container, given.Rewards, given.PreviewRewards, _claimed, given.OnPurchasePossibleClicked,
                    given.OnPurchaseText);
}

void RewardsChancesPopupView::Show(const PopupParameters* parameters) {
    Popup::Show();
    for (const RewardChanceData& chance : dynamic_cast<const Parameters&>(*parameters).RewardChances) {
        auto& slot = _templates->Instantiate<RewardChanceSlot>("RewardChanceSlot", slots->Owner(), *_services);
        const RewardData& reward = chance.RewardData;
        slot.icon->SetPicture(_views->GetRewardIcon(reward.RewardType, reward.RewardId));
        slot.label->SetText((reward.Amount > 1 ? NotationHelper::ToNotationFloor(reward.Amount) + " " : "") +
                            _views->GetLocalizedRewardNameWithRarity(reward.RewardType, reward.RewardId));
        const std::string share = ToText(chance.ProbabilityPercent, 2) + "%";
        slot.value->SetText(share == "0.00%" ? "-" : share);
    }
}

void RegisterRewardViews() {
    Templates::Register<RewardCardView>("RewardCardView");
    Templates::Register<RewardClaimContainer>("RewardClaimContainer");
    Templates::Register<RewardClaimPopupView>("RewardClaimPopupView");
    Templates::Register<RewardsChancesPopupView>("RewardsChancesPopupView");
    Templates::Register<RewardChanceSlot>("RewardChanceSlot");
}
