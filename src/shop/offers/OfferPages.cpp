#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "shop/offers/LiveOffers.h"
#include "ui/widgets/Countdown.h"

namespace {
/// A pack of a live offer, in the light of its rarity. The page leaves once it is bought or its time is over.
class LiveOfferPage : public Component {
public:
    Image *frame = nullptr, *ground = nullptr, *hero = nullptr;
    std::vector<Image*> light;
    Label* title = nullptr;
    Element* timed = nullptr;
    FIELDS(frame, ground, hero, light, title, timed)
    void Show(const LiveOffer& offer, const OfferPack& pack);

private:
    Subscriptions _ends;
};

void LiveOfferPage::Show(const LiveOffer& offer, const OfferPack& pack) {
    constexpr Colour Night = Colour::Hex(0x050024);
    const Colour colour = RarityLook::Of(NameOf(pack.Rarity)).colour;
    frame->tint = colour;
    ground->tint = Lerp(Night, colour, 0.25f);
    for (Image* each : light) each->tint = colour;
    title->SetText(offer.Title);
    hero->SetPicture(offer.Picture);
    auto& card = *Get<OfferCard>();
    card.rarity = pack.Rarity;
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
    std::string page;  // its template
    FIELDS(place, page)
    NEEDS(_offers, _templates, _services)
    void OnCreated() override {
        for (const auto& offer : _offers->Get(place))
            for (const OfferPack& pack : offer->Packs())
                if (!pack.Product.empty())
                    _templates->Instantiate<LiveOfferPage>(page, Owner(), *_services).Show(*offer, pack);
    }

private:
    LiveOffers* _offers = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};
}  // namespace

void RegisterOfferPages() {
    Templates::Register<LiveOfferPage>("LiveOfferPage");
    Templates::Register<LiveOfferPages>("LiveOfferPages");
}
