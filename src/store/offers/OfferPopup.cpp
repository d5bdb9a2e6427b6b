#include "economy/rewards/RewardCards.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "store/offers/BuyButton.h"
#include "store/sale/Sale.h"
#include "store/sale/StoreIapService.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

namespace {
/// A window that sells one product: its layout names the product and says how it looks. Once that is bought, it makes
/// way for the rewards.
class IapBasePopup : public Popup {
public:
    PopupName popup = PopupName::StarterPackOffer;
    std::string product, rewardCard = "OfferReward";
    Element* rewards = nullptr;
    IapButtonView* buy = nullptr;
    FIELDS(popup, product, rewardCard, rewards, buy)
    NEEDS(_store, _sale, _popups, _views, _templates, _services)
    PopupName GetPopupName() const override { return popup; }
    void Show() override;

private:
    StoreIapService* _store = nullptr;
    IapPendingRewardService* _sale = nullptr;
    PopupService* _popups = nullptr;
    RewardViewService* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};

void IapBasePopup::Show() {
    Popup::Show();
    for (const RewardData& reward : _sale->GetRewards(product)) {
        auto& tile = _templates->Instantiate<Element>(rewardCard, rewards->Owner(), *_services);
        tile.Part<RewardCardView>("card").SetReward(reward, *_views, true);
        tile.Part<Label>("name").SetText(_views->GetLocalizedRewardName(reward.RewardType, reward.RewardId));
    }
    buy->Init(product);
    _subscriptions += buy->OnIapCompleted.Subscribe([this] { _popups->Hide(*this); });
}
}  // namespace

void RegisterOfferPopup() { Templates::Register<IapBasePopup>("IapBasePopup"); }
