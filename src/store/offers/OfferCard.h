#pragma once
#include "economy/rewards/RewardCards.h"
#include "engine/scene/Object.h"
#include "store/offers/BuyButton.h"
#include "ui/popups/PopupParameters.h"

struct AdsEvents;
class GameAdsService;
class IapPendingRewardService;
class Templates;

/// One of the things that an offer sells, or gives: for money, for a film, or as `Take` does it.
struct OfferPack {
    std::string Product, Film;           // the second is its placement
    std::vector<RewardData> Rewards;     // empty: what the sale says that the product gives
    ::Rarity Rarity = ::Rarity::Unique;  // that its rewards wear, unless its card says another one
    size_t Large = SIZE_MAX;             // so many of them are shown larger, if the card has the room
    int Discount = 0;                    // how much more it holds than it costs, in percent; 0: as the sale says
    std::string Note;                    // "2 of 3 left"
    BuyFace Face = BuyFace::Free;        // of what costs no money
    std::string Price;                   // its text
    /// After the film; else at a tap, which may also tell why there is nothing to take yet.
    std::function<void()> Take = {};
};

/// For the window of an offer whose content changes. What is empty stays as the layout has it.
struct OfferContent {
    virtual ~OfferContent() = default;
    std::string Title, Text, Picture;
    std::string Look;  // which of the window's scenes is shown
    int Discount = 0;  // of all packs together
    /// In the order of the window's cards; asked again after each purchase. A card without a pack is not there.
    std::function<std::vector<OfferPack>()> Packs;
    double Gathered = 0, Goal = 0;  // for what has to grow first
    std::function<void()> OnOpened, OnClosed;
    const Subject<>* OnChanged = nullptr;  // its packs are others now
};
/// The offer of a prompt derives from the prompt's parameters instead: they know when it ends.
struct OfferPopupParameters : PopupParameters, OfferContent {
    std::function<double()> TimeLeft;
    std::function<double()> SecondsLeft() const override { return TimeLeft; }
};

/// The scene around an offer, in the light of its rarity.
class OfferLight : public Component {
public:
    Image *frame = nullptr, *ground = nullptr;
    std::vector<Image*> light;
    FIELDS(frame, ground, light)
    void Wear(Rarity rarity) const;
};

/// For a reward that tells more of itself than its card and its name.
class OfferTile : public Component {
public:
    virtual void Show(const RewardData& reward) = 0;
};

/// What a pack holds, and the button that brings it. A window has one or several:
///
///     <offerpack name="small"> … <item name="best" …/><row name="rewards"/> … <buy name="buy"><IapButtonView/></buy></offerpack>
class OfferCard : public Component {
public:
    std::string product;   // for a layout that always sells the same
    bool isTimed = false;  // only there while the window has a time
    std::string rewardCard = "OfferReward";
    Rarity rarity = Rarity::Unique;  // that all its rewards wear; Unique: as the pack says, or each its own
    std::vector<Element*> best;      // for the first rewards, larger than the others
    std::vector<Image*> scattered;   // lie about in the scene: what it holds
    Maybe<Element> rewards, discount;
    Maybe<Element> soldOut;   // in the place of its button once there is nothing left
    Maybe<Element> glow;      // once it can be had
    Maybe<Label> note, only;  // the second names the reward, if it is the only one
    BuyButton* buy = nullptr;
    FIELDS(product, isTimed, rewardCard, rarity, best, scattered, rewards, discount, soldOut, glow, note, only, buy)
    NEEDS(_sale, _ads, _films, _views, _templates, _services, _tweens)
    void Show(const OfferPack& pack);
    /// Of the rewards below the large ones, in seconds.
    static double PopDelay(size_t reward) { return 0.21 + 0.06 * double(reward); }
    Subject<> OnTaken;

private:
    void ShowGlow(bool isOn);
    void ShowRewards(const std::vector<RewardData>& all, size_t large);
    void ShowReward(Object& tile, const RewardData& reward) const;
    IapPendingRewardService* _sale = nullptr;
    GameAdsService* _ads = nullptr;
    AdsEvents* _films = nullptr;
    RewardViewService* _views = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Tweens* _tweens = nullptr;
    std::vector<RewardData> _shown;
    Rarity _worn = Rarity::Unique;
    std::optional<bool> _glows;
    Subscriptions _taken;
};
