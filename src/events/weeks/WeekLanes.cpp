#include "economy/rewards/ClaimPopup.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Texts.h"
#include "events/weeks/Week.h"
#include "store/lanes/RewardLaneView.h"
#include "store/offers/OfferCard.h"
#include "ui/feedback/Toasts.h"
#include "ui/popups/PopupService.h"
#include "ui/texts/Notation.h"
#include "ui/widgets/Countdown.h"

namespace {
/// "Next reward at 31"
std::string NextRewardText(const RewardLane& lane) {
    for (const RewardLaneLevel& level : lane.Levels())
        if (!level.IsUnlocked) return Format(Texts::Get("VOID_BREAKER_NEXT_REWARD"), {int(level.Cost)});
    return Texts::Get("VOID_BREAKER_ALL_REWARDS_CLAIMED");
}

/// A column with all that it holds, added up.
struct LanePurchase : OfferPopupParameters {
    LanePurchase(const Week& week, const RewardLane& lane, LaneType type) {
        TimeLeft = [&week] { return week.GetSecondsLeft(); };
        const bool isPlus = type == LaneType::PremiumPlus;
        Title = Texts::Get(isPlus ? "LANE_PREMIUMPLUS" : "LANE_PREMIUM");
        Text = Format(Texts::Get("LANE_PURCHASE_TEXT"), {int(lane.Levels().size())});
        Picture = isPlus ? "pass_plus" : "pass_premium";
        OfferPack pack{.Product = lane.GetProductId(type),
                       .Discount = isPlus ? lane.Config.PremiumPlusDiscount : lane.Config.PremiumDiscount};
        for (const RewardLaneLevel& level : lane.Levels())
            for (const RewardData& reward : level.GetRewardLaneItem(type).Rewards) {
                const auto same = std::ranges::find(pack.Rewards, reward.RewardId, &RewardData::RewardId);
                if (same == pack.Rewards.end())
                    pack.Rewards.push_back(reward);
                else
                    same->Amount += reward.Amount;
            }
        Packs = [pack] { return std::vector{pack}; };
    }
};

/// All rewards of the week. A tap on one that waits takes everything, one on a closed column leads to its purchase.
class WeekLanesPopupView : public Popup {
public:
    RewardLaneView* lane = nullptr;
    Countdown* timer = nullptr;
    Element* next = nullptr;
    Button *claimAll = nullptr, *info = nullptr;
    FIELDS(lane, timer, next, claimAll, info)
    NEEDS(_week, _popups, _rewards, _views)
    PopupName GetPopupName() const override { return _week->Kind.popups.lanes; }
    void Show() override;

private:
    void Redraw();
    void Tapped(const RewardLaneView::Tap& tap);
    void Claim();
    void OfferColumn(LaneType type);
    Week* _week = nullptr;
    PopupService* _popups = nullptr;
    RewardGiverService* _rewards = nullptr;
    RewardViewService* _views = nullptr;
    RewardLane* _lane = nullptr;
};

void WeekLanesPopupView::Show() {
    Popup::Show();
    _lane = _week->GetLane();
    if (!_lane) return _popups->Hide(*this);  // it has just been closed
    lane->Init(*_lane);
    _subscriptions += timer->OnEnd.Subscribe([this] { lane->StopSelling(); });
    timer->Start([this] { return _week->GetSecondsLeft(); });
    _subscriptions += _lane->OnStateChanged.Subscribe([this] { Redraw(); });
    _subscriptions += lane->OnRewardClicked.Subscribe([this](const RewardLaneView::Tap& tap) { Tapped(tap); });
    _subscriptions += claimAll->clicked.Subscribe([this] { Claim(); });
    _subscriptions += info->clicked.Subscribe([this] { _popups->Show(_week->Kind.popups.lanesInfo); });
    Redraw();
}

void WeekLanesPopupView::Redraw() {
    const int waiting = _lane->CountUnclaimed();
    claimAll->SetActive(waiting > 0);
    claimAll->Part<Label>("count").SetText(std::to_string(waiting));
    next->Part<Label>("label").SetText(NextRewardText(*_lane));
}

void WeekLanesPopupView::Tapped(const RewardLaneView::Tap& tap) {
    const RewardLaneItem& item = _lane->Levels()[tap.level].GetRewardLaneItem(tap.type);
    if (item.State == LanesRewardState::Unlocked) return Claim();
    if (_lane->CanBuy(tap.type)) return OfferColumn(tap.type);
    const RewardData& first = item.Rewards.front();
    ToastHelper::Show(_views->GetLocalizedRewardNameWithRarity(first.RewardType, first.RewardId));
}

void WeekLanesPopupView::OfferColumn(LaneType type) {
    if (!_week->IsOpen()) return ToastHelper::Refuse(Texts::Get("OFFER_ENDED"));
    _popups->Show(_week->Kind.popups.lanePurchase, LanePurchase(*_week, *_lane, type));
}

/// Takes everything, and shows what a paid column would have added.
void WeekLanesPopupView::Claim() {
    const std::vector<RewardData> taken = _lane->ClaimAll();
    if (taken.empty()) return;
    RewardClaimPopupParameters claimed(_rewards->GiveAll(taken));
    const bool isPlusOpen = _lane->IsBought(LaneType::PremiumPlus);
    const LaneType missing = isPlusOpen ? LaneType::Premium : LaneType::PremiumPlus;
    if (_lane->CanBuy(missing) && _week->IsOpen()) {
        for (const RewardLaneLevel& level : _lane->Levels())
            if (level.IsUnlocked)
                for (const RewardData& reward : level.GetRewardLaneItem(missing).Rewards)
                    claimed.PreviewRewards.push_back({isPlusOpen ? "shared_premium" : "shared_premium_plus", reward});
        claimed.PreviewsKey = isPlusOpen ? "LANE_ADDS_PREMIUM" : "LANE_ADDS_PREMIUMPLUS";
        claimed.OnPurchaseText =
            Texts::Get(isPlusOpen ? "VOID_BREAKED_ADVANCED_PASS_TITLE" : "VOID_BREAKED_SUPERIOR_PASS_TITLE");
        claimed.OnPurchasePossibleClicked = [this, missing] {
            _popups->Hide(PopupName::RewardClaim);
            OfferColumn(missing);
        };
    }
    _popups->Show(PopupName::RewardClaim, claimed);
}

/// The way to the lane, from the event's menu.
class WeekLanesEntryPoint : public Component {
public:
    Element* dot = nullptr;
    FIELDS(dot)
    NEEDS(_week, _popups)
    void OnStart() override {
        _clicked = Get<Button>()->clicked.Subscribe([this] { _popups->Show(_week->Kind.popups.lanes); });
        RewardLane* lane = _week->GetLane();
        const auto redraw = [this, lane] { dot->SetActive(lane && lane->CountUnclaimed() > 0); };
        redraw();
        if (lane) _changed = lane->OnStateChanged.Subscribe(redraw);
    }

private:
    Week* _week = nullptr;
    PopupService* _popups = nullptr;
    Subscription _clicked, _changed;
};

/// Says what the layout has written.
class WeekInfoPopupView : public Popup {
public:
    PopupName popup = PopupName::VoidBreakerInfo;
    FIELDS(popup)
    using Popup::Show;
    PopupName GetPopupName() const override { return popup; }
};
}  // namespace

void RegisterWeekLanes() {
    Templates::Register<WeekLanesPopupView>("WeekLanesPopupView");
    Templates::Register<WeekLanesEntryPoint>("WeekLanesEntryPoint");
    Templates::Register<WeekInfoPopupView>("WeekInfoPopupView");
}
