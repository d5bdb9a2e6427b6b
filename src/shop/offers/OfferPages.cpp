#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "shop/offers/LiveOffers.h"
#include "store/sale/Sale.h"
#include "ui/widgets/Countdown.h"

namespace {
/// A pack of a live offer, in the light of its rarity. The page leaves once it is bought or its time is over.
class LiveOfferPage : public OfferLight {
public:
    Image* hero = nullptr;
    Label* title = nullptr;
    Element* timed = nullptr;
    FIELDS_WITH(OfferLight, hero, title, timed)
    void Show(const LiveOffer& offer, const OfferPack& pack);

private:
    Subscriptions _ends;
};

void LiveOfferPage::Show(const LiveOffer& offer, const OfferPack& pack) {
    Wear(pack.Rarity);
    title->SetText(offer.Title);
    hero->SetPicture(offer.Picture);
    auto& card = *Get<OfferCard>();
    card.Show(pack);
    _ends += card.OnTaken.Subscribe([this] { SetActive(false); });
    timed->SetActive(offer.TimeLeft != nullptr);
    if (!offer.TimeLeft) return;
    auto& timer = timed->Part<Countdown>("timeLeft");
    timer.Start(offer.TimeLeft);
    _ends += timer.OnEnd.Subscribe([this] { SetActive(false); });
}

/// Makes a page for everything that the live offers of a place sell.
class LiveOfferPages : public Component {
public:
    OfferPlace place{};
    int first = 0;  // so many other pages come before them
    FIELDS(place, first)
    NEEDS(_offers, _templates, _services)
    void OnCreated() override;

private:
    LiveOffers* _offers = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};

void LiveOfferPages::OnCreated() {
    size_t index = size_t(first);
    for (const auto& offer : _offers->Get(place)) {
        if (offer->Page.empty()) continue;
        for (const OfferPack& pack : offer->Packs()) {
            if (pack.Product.empty()) continue;
            auto& page = _templates->Instantiate<LiveOfferPage>(offer->Page, Owner(), *_services);
            page.Owner().SetSiblingIndex(index++);
            page.Show(*offer, pack);
        }
    }
}

/// Beside money that only offers sell: leads to one of them, and is there as long as one is.
class MoneyOfferButton : public Component {
public:
    std::string currency;
    FIELDS(currency)
    NEEDS(_offers, _sale)
    void OnCreated() override;

private:
    std::shared_ptr<LiveOffer> Find() const;
    LiveOffers* _offers = nullptr;
    IapPendingRewardService* _sale = nullptr;
    Subscriptions _subscriptions;
};

void MoneyOfferButton::OnCreated() {
    const auto redraw = [this] { SetActive(Find() != nullptr); };
    _subscriptions += _offers->OnChanged.Subscribe(redraw);
    _subscriptions += Get<Button>()->clicked.Subscribe([this, redraw] {
        const auto offer = Find();
        if (!offer) return redraw();  // its time is over
        _offers->Show(*offer);
    });
    redraw();
}

std::shared_ptr<LiveOffer> MoneyOfferButton::Find() const {
    for (const auto& offer : _offers->Get(OfferPlace::Triggered))
        for (const OfferPack& pack : offer->Packs())
            for (const RewardData& reward : _sale->GetRewards(pack.Product))
                if (reward.RewardId == currency) return offer;
    return nullptr;
}
}  // namespace

void RegisterOfferPages() {
    Templates::Register<MoneyOfferButton>("MoneyOfferButton");
    Templates::Register<LiveOfferPage>("LiveOfferPage");
    Templates::Register<LiveOfferPages>("LiveOfferPages");
}
