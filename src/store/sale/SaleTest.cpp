#include "compose/TestGame.h"
#include "economy/unlocks/Tutorials.h"
#include "economy/wallet/Wallet.h"
#include "engine/ui/Controls.h"
#include "persistence/SaveGameService.h"
#include "store/films/Films.h"
#include "store/offers/OfferCard.h"
#include "store/sale/IapEvents.h"
#include "store/sale/Sale.h"
#include "store/sale/StoreIapService.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

namespace {
struct Sale : testing::Test {
    std::string folder = TestFolder("sale");
    std::unique_ptr<TestGame> game = std::make_unique<TestGame>(EngineOptions{.dataFolder = folder});
    ~Sale() override {
        game.reset();
        Files::RemoveFolder(folder);
    }
    void HandOver(const std::string& product, const std::string& number) {
        game->engine->project->Get<IStoreClient>().handedOver.Raise({product, number, "receipt of " + number});
        game->Frames(2);
    }
    double Gems() { return game->Service<PlayerWalletService>().GetCurrencyAmount("Gems"); }
    IapPendingRewardService& Goods() { return game->Service<IapPendingRewardService>(); }
    IapRepository& Noted() { return game->Service<IapRepository>(); }
};
}  // namespace

TEST_F(Sale, WhatCannotBeGivenNowWaitsAndIsGivenOnce) {
    HandOver("Later", "one");  // nobody sells it yet
    EXPECT_EQ(Noted().CountPending("Later"), 1);
    bool isOpen = false;
    int opened = 0;
    Goods().Sell("Later",
                 {{{RewardType::Resource, "Gems", 5}, {RewardType::Item, "NoSuchThing", 1}}, [&] { opened++; }});
    EXPECT_EQ(Noted().CountPending("Later"), 1) << "a faulty row keeps the receipt";
    EXPECT_EQ(Gems(), 0) << "all or nothing";
    Goods().Sell("Later", {{{RewardType::Resource, "Gems", 5}}, [&] { opened++; }, false, [&] { return isOpen; }});
    HandOver("Later", "two");
    EXPECT_EQ(Gems(), 0);
    isOpen = true;
    Goods().GivePending("Later");
    Goods().GivePending("Later");
    EXPECT_EQ(Gems(), 10);
    EXPECT_EQ(opened, 2);
    EXPECT_EQ(Noted().CountPending("Later"), 0);
}

TEST_F(Sale, AnOrderIsConfirmedOnceItIsOnDiskAndPaysOnceHoweverOftenItComes) {
    game->Service<SaveGameService>().atWriteStep = [](Files::WriteStep) { throw FileError("the disk is full"); };
    HandOver("GemsPackXS", "one");
    HandOver("GemsPackXS", "one");
    game->Frames(60);
    EXPECT_EQ(Gems(), 80);
    EXPECT_EQ(Noted().UnconfirmedOrders(), std::vector<std::string>{"one"}) << "the store still has it";
    game->Service<SaveGameService>().atWriteStep = {};
    HandOver("GemsPackXS", "two");
    game->Until([&] { return Noted().UnconfirmedOrders() == std::vector<std::string>{"one"}; });
    EXPECT_EQ(Gems(), 160);

    game.reset();  // the next start finds its number, and tells the store
    game = std::make_unique<TestGame>(EngineOptions{.dataFolder = folder});
    HandOver("GemsPackXS", "one");
    EXPECT_EQ(Gems(), 160);
    game->Until([&] { return Noted().UnconfirmedOrders().empty(); });
}

TEST_F(Sale, WhatWasNeverPaidDoesNotDateTheNextPurchase) {
    const int64_t tomorrow = game->engine->clock.UtcSeconds() + 86400;
    auto& store = game->engine->project->Get<IStoreClient>();
    game->Service<IapEvents>().OnIapDelayed.Raise("GemsPackXS");
    store.failed.Raise({"GemsPackXS", StoreFailure::ExistingPurchasePending, "it is still on its way"});
    EXPECT_TRUE(Goods().WasPaidBefore("GemsPackXS", tomorrow));
    store.failed.Raise({"GemsPackXS", StoreFailure::PaymentDeclined, "no money came"});
    EXPECT_FALSE(Goods().WasPaidBefore("GemsPackXS", tomorrow));
}

TEST_F(Sale, AStartWithoutNetworkHasItsPricesOnceThereIsOne) {
    game->engine->project->Get<ServiceControl>().SetOffline(true);
    game.reset();
    game = std::make_unique<TestGame>(EngineOptions{.dataFolder = folder});
    const auto& store = game->Service<StoreIapService>();
    game->Frames(300);
    EXPECT_EQ(store.Find("NoAds"), nullptr);
    game->engine->project->Get<ServiceControl>().SetOffline(false);
    game->Until([&] { return store.Find("NoAds") != nullptr; });
}

TEST_F(Sale, TheButtonTellsWhatBecomesOfAnOrder) {
    Engine& engine = *game->engine;
    auto& buy =
        engine.templates.Instantiate<BuyButton>("GalleryProduct", engine.world.Root(), engine.scenes.Services());
    auto& product = *buy.Get<IapButtonView>();
    int bought = 0;
    const Subscription completed = product.OnIapCompleted.Subscribe([&] { bought++; });
    product.Init("NoAds");
    game->Until([&] { return buy.Face() == BuyFace::Price; });
    engine.project->Get<ServiceControl>().Steer("store next late 1");
    buy.Get<Button>()->clicked.Raise();
    buy.Get<Button>()->clicked.Raise();
    Object* get = nullptr;
    game->Until([&] { return (get = engine.world.Root().Find("get")) != nullptr; });
    get->Get<Button>()->clicked.Raise();
    game->Until([&] { return buy.Face() == BuyFace::Coming; });
    EXPECT_EQ(bought, 0);
    buy.Get<Button>()->clicked.Raise();  // says so, and sells nothing more
    game->Until([&] { return buy.Face() == BuyFace::Taken; });
    EXPECT_EQ(bought, 1);
    EXPECT_TRUE(game->Service<IIapRepository>().IsIapBought("NoAds")) << "conditions ask here";
}

TEST_F(Sale, WhatIsOnItsWayIsSoldAgainOnlyAfterDays) {
    game->Service<IapEvents>().OnIapDelayed.Raise("GemsPackXS");
    game.reset();
    game = std::make_unique<TestGame>(EngineOptions{.dataFolder = folder});
    const auto& store = game->Service<StoreIapService>();
    EXPECT_TRUE(store.IsOnItsWay("GemsPackXS"));
    game->engine->clock.MoveUtc(8 * 86400 * 1000);
    EXPECT_FALSE(store.IsOnItsWay("GemsPackXS")) << "no store takes that long: it was forgotten";
    HandOver("GemsPackXS", "one");
    EXPECT_EQ(Gems(), 80) << "but it is given whenever it comes";
}

TEST_F(Sale, AnOfferGivesItsGiftAtATapAndAnotherOneForAFilm) {
    game->Service<TutorialRepository>().SetTutorialStepComplete(TutorialType::StartTutorial, 2);
    game->Until([&] { return game->engine->scenes.Find("Menu") != nullptr; });
    game->Frames(60);
    std::string taken;
    OfferPopupParameters offer;
    offer.Packs = [&taken] {
        return std::vector<OfferPack>{
            {.Take = [&taken] { taken += "gift "; }},
            {.Film = "ad_one", .Face = BuyFace::Film, .Take = [&taken] { taken += "film "; }},
            {.Face = BuyFace::Locked, .Take = [&taken] { taken += "why not "; }},
        };
    };
    Popup& window = game->Service<PopupService>().Show(PopupName::PlanetResourcesOffer, offer);
    game->Service<AdsRepository>().SetNoAdsActive(true);  // then a film pays at once
    const auto press = [&](const char* name, size_t which = 0) {
        std::vector<Button*> buttons;
        for (Button* button : window.Owner().GetAll<Button>())
            if (button->Name() == name) buttons.push_back(button);
        buttons.at(which)->clicked.Raise();
    };
    for (size_t slot = 0; slot < 3; slot++) press("slot", slot), press("buy");
    game->Service<AdsEvents>().OnRewardedAdReceiveRewardEvent.Raise({.Placement = "ad_one"});
    EXPECT_EQ(taken, "gift film why not ") << "a film pays for what it was watched for";
}
