#pragma once
#include "engine/draw/Palette.h"
#include "prompts/PromptModel.h"
#include "store/offers/OfferCard.h"

class PopupService;

/// Where the menu shows it. Home has one place each for the first three; planets sell from their own button.
ENUM(OfferPlace, Scheduled, Triggered, Bank, Planet)

/// An offer that comes and goes, as the player meets it: a bubble at home, a window, a page in the shop. Its window, and
/// its prompt, open with it as their parameters.
struct LiveOffer : PromptPopupParameters, OfferContent {
    std::string Id;
    OfferPlace Place = OfferPlace::Scheduled;
    PopupName Popup = PopupName::None;
    std::string Page;                      // the template of its page in the shop; empty: it has none there
    int Priority = 0;                      // of several for one place the highest is shown
    std::string Icon;                      // of its bubble
    Colour Light = Palette::Ember;         // around the icon
    std::string Number;                    // on the icon: the level that it leads to
    std::function<double()> TimeLeft;      // 0 is the end, wherever it is shown
    std::function<std::string()> Caption;  // below the icon, in place of the time
    std::function<bool()> HasNews;         // lights a dot
    std::function<double()> SecondsLeft() const override { return TimeLeft; }
    bool IsOver() const { return TimeLeft && TimeLeft() <= 0; }
};

/// All live offers of a menu. Whoever has one opens it here, and closes it once it is bought:
///
///     auto offer = std::make_shared<LiveOffer>();
///     offer->Id = "ShipOffer_Ship3", offer->Place = OfferPlace::Triggered, offer->Popup = PopupName::ShipCurrencyOffer;
///     offer->Packs = [] { return std::vector<OfferPack>{{.Product = "Ship3Feathers"}}; };
///     _offers.Open(offer);
class LiveOffers {
public:
    explicit LiveOffers(PopupService& popups) : _popups(popups) {}
    /// One that is there already is replaced.
    void Open(std::shared_ptr<LiveOffer> offer);
    void Close(const std::string& id);
    /// Those that last, the highest priority first.
    std::vector<std::shared_ptr<LiveOffer>> Get(OfferPlace place) const;
    void Show(const LiveOffer& offer);
    Subject<> OnChanged;

private:
    PopupService& _popups;
    std::vector<std::shared_ptr<LiveOffer>> _offers;
};
