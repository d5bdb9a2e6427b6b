#include "app/shell/Scenes.h"
#include "backend/live/RemoteConfig.h"
#include "compose/TestGame.h"
#include "economy/wallet/Wallet.h"
#include "engine/services/ServiceControl.h"
#include "engine/ui/Controls.h"
#include "persistence/records/Economy.h"
#include "persistence/records/Shop.h"
#include "persistence/SaveCommands.h"
#include "planets/data/PlanetServices.h"
#include "power/equipment/Equipment.h"
#include "power/ships/ShipStatService.h"
#include "prompts/PromptService.h"
#include "shop/offers/ScheduledOffers.h"
#include "store/films/Films.h"
#include "store/offers/OfferCard.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

namespace {
constexpr int64_t Hour = 3600, Day = 24 * Hour;

/// A menu where every kind of offer is live, each with a window that sells something.
class Stall {
public:
    Stall() {
        Start();
        for (int planet = 0; planet < 6; planet++) game->Service<PlanetRepository>().SetMaxLevelReached(planet, 10);
        for (const ScheduledOfferKind& kind : ScheduledOfferKinds()) Schedule(kind.event.id, kind.event.toggle);
        Schedule("PiggyBank", &FeatureToggleConfig::PiggyBank);
        game->Service<RemoteConfigEvents>().OnConfigsFetched.Raise();
        game->Service<ShipStatService>().UnlockShip("Ship3");
        game->Service<PlayerWalletEvents>().OnCurrencyCollected.Raise(ResourceCollectedEvent("ShipOrb", 1000));
        for (int level = 1; level <= 8; level++) game->Service<ShipStatService>().RaiseLevel("Ship0");
        SlotGroup& weapon = game->Service<IEquipmentService>().Loadout().GetSlotGroup(Loadout::WeaponKey);
        weapon.Level = 10;
        game->Service<EquipmentEvents>().OnSlotGroupUpgraded.Raise(&weapon);
        game->Service<GameSceneHelper>().OnSceneChangeFinish.Raise(SceneNames::Menu);
        game->Service<PlanetEvents>().OnPlanetUnlocked().Raise(1);
        game->Service<PlanetHardEvents>().OnPlanetUnlocked().Raise(1);
        game->Service<ICommandApplier>().Change<PiggyBankOfferSave>([](auto& save) { save.Progress = 1500; });
        game->Frames(30);
        CloseAll();
    }
    ~Stall() {
        game.reset();
        Files::RemoveFolder(_options.dataFolder);
    }
    void Restart() {
        _options.utcMilliseconds = game->engine->clock.UtcMilliseconds();
        Start();
    }
    /// One for each window.
    std::vector<std::shared_ptr<LiveOffer>> All() {
        std::vector<std::shared_ptr<LiveOffer>> all;
        for (const OfferPlace place :
             {OfferPlace::Scheduled, OfferPlace::Triggered, OfferPlace::Bank, OfferPlace::Planet})
            for (const auto& offer : game->Service<LiveOffers>().Get(place))
                if (!std::ranges::count(all, offer->Popup, &LiveOffer::Popup)) all.push_back(offer);
        return all;
    }
    /// Its window, and there the first button that asks for money, or for a film.
    BuyButton& Open(const LiveOffer& offer, BuyFace face = BuyFace::Price) {
        for (size_t i = 0; offer.Packs()[i].Product.empty() && offer.Packs()[i].Face != face; i++)
            offer.Packs()[i].Take(), CloseTop();  // gifts
        game->Service<LiveOffers>().Show(offer);
        game->Frames(40);
        for (BuyButton* button : Popups().Top()->Owner().GetAll<BuyButton>())
            if (button->Owner().IsActive() && button->Face() == face) return *button;
        throw std::runtime_error("nothing is sold in " + offer.Id);
    }
    void Tap(BuyButton& button) { button.Get<Button>()->clicked.Raise(); }
    /// In the practice shop, once it has opened.
    void Answer(const char* name) {
        Object* found = nullptr;
        game->Until([&] { return (found = game->engine->world.Root().Find(name)) != nullptr; });
        found->Get<Button>()->clicked.Raise();
        game->Frames(5);
    }
    void Order(const std::string& words) { game->engine->project->Get<ServiceControl>().Steer(words); }
    /// The first thing that it still sells.
    std::string FindSold(const LiveOffer& offer) {
        for (const OfferPack& pack : offer.Packs())
            if (!pack.Product.empty()) return pack.Product;
        return {};
    }
    bool IsSold(const std::string& product) {
        return std::ranges::any_of(All(), [&](const auto& offer) { return FindSold(*offer) == product; });
    }
    int CountPaid() { return game->Service<ICommandApplier>().Get<IapSave>().PurchasesCount; }
    PopupService& Popups() { return game->Service<PopupService>(); }
    void CloseTop() { Popups().Hide(*Popups().Top()), game->Frames(30); }
    void CloseAll() {
        while (Popups().Top() && !Popups().Top()->IsPage()) CloseTop();
    }
    std::unique_ptr<TestGame> game;

private:
    void Start() {
        game.reset();
        game = std::make_unique<TestGame>(_options);
        game->Until([this] { return game->engine->scenes.Find("Menu") != nullptr; });
        game->Frames(30);
    }
    void Schedule(const char* id, bool FeatureToggleConfig::*toggle) {
        auto& configs = game->Service<RemoteConfigRepository>();
        const int64_t now = game->engine->clock.UtcSeconds();
        configs.FeatureToggles.*toggle = true;
        configs.schedules[id] = {{{1, 1, now - 9, now + ++_scheduled * Hour}, {2, 1, now + 4 * Day, now + 6 * Day}}};
        Order(Format("config set {0} {1}", {id, ToJson(configs.schedules[id])}));  // also after a restart
    }
    int _scheduled = 0;  // they end one after the other
    EngineOptions _options = MenuTest::Options("payments");
};
}  // namespace

TEST(Payments, ComeOnceInEachOfferHoweverLateAndOftenAndNeverIfDeclined) {
    Stall stall;
    for (const auto& offer : stall.All()) {
        SCOPED_TRACE(offer->Id);
        const int before = stall.CountPaid();
        BuyButton& buy = stall.Open(*offer);
        Popup& window = *stall.Popups().Top();
        const std::string product = stall.FindSold(*offer);
        for (const char* refusal : {"store next fail PaymentDeclined", "store next cancel", "store next fail"}) {
            stall.Order(refusal);
            stall.Tap(buy);
            stall.game->Frames(20);
            EXPECT_EQ(buy.Face(), BuyFace::Price) << refusal;
            EXPECT_TRUE(stall.Popups().IsOnTop(window)) << refusal;
        }
        EXPECT_EQ(stall.CountPaid(), before);
        stall.Order("store next late 1");
        stall.Tap(buy);
        stall.Tap(buy);
        stall.Answer("get");
        stall.game->Until([&] { return buy.Face() == BuyFace::Coming; });
        stall.Tap(buy);  // only says so
        EXPECT_EQ(stall.CountPaid(), before);
        stall.game->Until([&] { return stall.Popups().IsShowing(PopupName::RewardClaim); });
        EXPECT_EQ(stall.CountPaid(), before + 1);
        EXPECT_FALSE(stall.IsSold(product)) << "the offer has heard of it";
        stall.CloseAll();
    }
}

TEST(Payments, AnOfferThatEndsUnderItsOpenWindowTakesItAlongOrStillSells) {
    Stall stall;
    std::vector<std::pair<std::shared_ptr<LiveOffer>, BuyButton*>> open;
    for (const auto& offer : stall.All())
        if (offer->TimeLeft) open.emplace_back(offer, &stall.Open(*offer));
    stall.game->engine->clock.MoveUtc(3 * Day * 1000);
    stall.game->Frames(90);
    std::string still;
    for (const auto& [offer, buy] : open) {
        if (!stall.Popups().IsShowing(offer->Popup)) continue;
        still += offer->Id + " ";
        const int before = stall.CountPaid();
        stall.Tap(*buy);
        stall.Answer("get");
        EXPECT_EQ(stall.CountPaid(), before + 1) << offer->Id;
    }
    EXPECT_EQ(still, "OnePlusOneOffer PopcornOffer FestiveOffer PiggyBank ");
}

TEST(Payments, OfTwoPacksOnlyTheOneThatEndsLeavesTheWindow) {
    Stall stall;
    stall.Popups().Show(PopupName::LanguageSelect);
    stall.CloseAll();  // now the menu looks for what has become due
    PromptPopupParameters extra;
    extra.PromptEntry = stall.game->Service<PromptService>().GetPromptById("NoAdsExtraOffer");
    ASSERT_TRUE(extra.PromptEntry->IsOnOffer());
    Popup& window = stall.Popups().Show(PopupName::NoAdsOffer, extra);
    const auto isSold = [&](const char* product) {
        return std::ranges::any_of(window.Owner().GetAll<OfferCard>(),
                                   [&](auto* card) { return card->product == product && card->IsActive(); });
    };
    EXPECT_TRUE(isSold("NoAds") && isSold("NoAds_4"));
    stall.game->engine->clock.MoveUtc(2 * Day * 1000);
    stall.game->Frames(5);
    EXPECT_TRUE(isSold("NoAds") && !isSold("NoAds_4"));
}

TEST(Payments, WhatIsPaidWhileItsOfferEndsComesAndTheNextOfferIsWhole) {
    Stall stall;
    auto all = stall.All();
    std::erase_if(all, [](const auto& offer) { return !offer->TimeLeft; });
    std::ranges::sort(all, {}, [](const auto& offer) { return offer->TimeLeft(); });
    int ended = 0;
    for (const auto& offer : all) {
        if (offer->IsOver()) continue;  // together with the one before
        SCOPED_TRACE(offer->Id);
        stall.Tap(stall.Open(*offer));
        stall.game->Until([&] { return stall.game->engine->world.Root().Find("get") != nullptr; });
        stall.game->engine->clock.MoveUtc(int64_t(offer->TimeLeft() + 1) * 1000);
        stall.Answer("get");
        EXPECT_EQ(stall.CountPaid(), ++ended);
        stall.game->Until([&] { return stall.Popups().IsShowing(PopupName::RewardClaim); });
        stall.CloseAll();
        EXPECT_EQ(std::ranges::count(stall.All(), offer->Id, &LiveOffer::Id), 0);
    }
    EXPECT_GE(ended, 8);
    stall.game->engine->clock.MoveUtc(2 * Day * 1000);
    stall.game->Frames(60);
    for (const auto& offer : all)
        if (offer->Place == OfferPlace::Scheduled) EXPECT_NE(offer->Packs()[0].Face, BuyFace::Taken) << offer->Id;
}

TEST(Payments, AFilmThatOutlastsItsOfferIsPaid) {
    Stall stall;
    const auto trail = stall.All()[0];
    BuyButton& film = stall.Open(*trail, BuyFace::Film);
    stall.game->Until([&] { return stall.game->Service<AdsMediationService>().IsRewardedAdReadyToShow(); });
    stall.Tap(film);
    stall.game->Until([&] { return stall.game->engine->world.Root().Find("FilmDialog") != nullptr; });
    stall.game->engine->clock.MoveUtc(int64_t(trail->TimeLeft() + 1) * 1000);
    stall.game->Until([&] { return stall.Popups().IsShowing(PopupName::RewardClaim); });
    EXPECT_FALSE(stall.Popups().IsShowing(trail->Popup));
}

TEST(Payments, WhatWasPaidWhenTheBatteryDiedComesWithTheNextStartToTheOfferThatSoldIt) {
    Stall stall;
    std::vector<std::string> products;
    for (const auto& offer : stall.All()) {
        BuyButton& buy = stall.Open(*offer);
        products.push_back(stall.FindSold(*offer));
        stall.Order("store next next-start");
        stall.Tap(buy);
        stall.Answer("get");
        stall.CloseAll();
    }
    EXPECT_EQ(stall.CountPaid(), 0);
    stall.Restart();
    stall.game->Until([&] { return stall.Popups().IsShowing(PopupName::RewardClaim); });
    EXPECT_EQ(stall.CountPaid(), int(products.size()));
    for (const std::string& product : products) EXPECT_FALSE(stall.IsSold(product)) << product;
}
