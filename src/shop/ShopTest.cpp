#include "shop/Shop.h"

#include "compose/TestGame.h"
#include "economy/wallet/Wallet.h"
#include "engine/ui/Cards.h"
#include "power/ships/ShipStatService.h"
#include "store/offers/OfferCard.h"
#include "store/sale/Sale.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/texts/Notation.h"

namespace {
/// The game in its menu.
struct Shop : testing::Test {
    TestGame game{[] {
        EngineOptions options;
        options.dataFolder = TestFolder("shop");
        options.extra["lessons"] = "done";
        return options;
    }()};
    Shop() {
        game.Until([this] { return game.engine->scenes.Find("Menu") != nullptr; });
        game.Frames(60);
    }
    ~Shop() override { Files::RemoveFolder(game.folder); }
    ShopService& Rules() { return game.Service<ShopService>(); }
    double Owned(const std::string& id) { return game.Service<PlayerWalletService>().GetCurrencyAmount(id); }
    void Collect(const std::string& id, double amount) {
        game.Service<PlayerWalletEvents>().OnCurrencyCollected.Raise(ResourceCollectedEvent(id, amount));
    }
    /// "Key 7 7": how it is paid, so many chests, for so much.
    std::string Price(const ChestStand& stand, bool isForTen) {
        const ChestPrice price = Rules().GetPrice(stand, isForTen);
        return Format("{0} {1} {2}", {NameOf(price.Type), price.Chests, price.Amount});
    }
};
}  // namespace

TEST_F(Shop, EveryProductBringsWhatItsCardShows) {
    Popup& shop = game.Service<PopupService>().Show(PopupName::Shop);
    game.Frames(30);
    std::vector<std::pair<std::string, std::vector<std::string>>> products;  // each with the amounts on its card
    for (OfferCard* card : shop.Owner().GetAll<OfferCard>()) {
        if (card->product.empty()) continue;
        if (!card->IsActive()) card->Show({.Product = card->product});  // its time has not come
        std::vector<std::string> amounts;
        if (!card->best.empty()) amounts.push_back(card->best[0]->Get<Label>()->Shown());
        for (const ItemCard* item :
             card->rewards ? card->rewards->Owner().GetAll<ItemCard>() : std::vector<ItemCard*>())
            amounts.push_back(item->amount);
        products.emplace_back(card->product, amounts);
    }
    EXPECT_EQ(products.size(), 23u);
    for (const auto& [product, amounts] : products) {
        const auto rewards = game.Service<IapPendingRewardService>().GetRewards(product);
        std::vector<double> before;
        for (const RewardData& reward : rewards) before.push_back(Owned(reward.RewardId));
        game.engine->project->Get<IStoreClient>().handedOver.Raise({product, product, "receipt"});
        game.Frames(2);
        EXPECT_TRUE(game.Service<IapRepository>().IsIapBought(product));
        EXPECT_EQ(game.Service<IapRepository>().CountPending(product), 0) << product;
        for (size_t i = 0; i < rewards.size(); i++) {
            if (rewards[i].RewardType == RewardType::Ship)
                EXPECT_TRUE(game.Service<ShipStatService>().IsShipUnlocked(rewards[i].RewardId));
            if (rewards[i].RewardType != RewardType::Resource) continue;
            ASSERT_LT(i, amounts.size()) << product << " hides what it holds";
            EXPECT_EQ(amounts[i], NotationHelper::ToNotationFloor(Owned(rewards[i].RewardId) - before[i])) << product;
        }
    }
}

TEST_F(Shop, AChestIsPaidWithKeysThenAFilmThenGems) {
    const ChestStand& common = Rules().GetStand("EquipmentChest1");
    EXPECT_TRUE(Rules().HasChestNews());
    EXPECT_EQ(Price(common, false), "Ad 1 0");
    EXPECT_FALSE(Rules().Buy(common, false)) << "a film is no price";
    Rules().TakeFreeChest(common);
    EXPECT_EQ(Price(common, false), "Gems 1 40");
    EXPECT_EQ(game.Service<ShopRepository>().GetFreeChestClaimed(), 1);
    EXPECT_FALSE(Rules().HasChestNews());
    EXPECT_FALSE(Rules().Buy(common, false)) << "there are no gems";

    struct Case {
        double keys;
        const char *forOne, *forTen;
    };
    for (const Case& c : {Case{7, "Key 7 7", "Gems 10 360"}, Case{25, "Key 10 10", "Key 10 10"}}) {
        Collect("ChestCommonKey", c.keys - Owned("ChestCommonKey"));
        EXPECT_EQ(Price(common, false), c.forOne);
        EXPECT_EQ(Price(common, true), c.forTen);
    }
    EXPECT_TRUE(Rules().HasChestNews());
    EXPECT_TRUE(Rules().Buy(common, true));
    EXPECT_EQ(Owned("ChestCommonKey"), 15);
    Collect("Gems", 400);
    const ChestStand& superior = Rules().GetStand("EquipmentChest3");
    EXPECT_TRUE(Rules().Buy(superior, false));
    EXPECT_EQ(Owned("Gems"), 0);
    EXPECT_FALSE(Rules().IsOpen(Rules().GetStand("ArtifactChest1"))) << "nobody knows of artifacts yet";
}

TEST_F(Shop, FreeGemsComeThreeTimesADay) {
    for (int left = 3; left > 0; left--) {
        EXPECT_EQ(Rules().CountFreeGemsLeft(), left);
        Rules().TakeFreeGems();
    }
    EXPECT_EQ(Owned("Gems"), 30);
    EXPECT_EQ(Rules().CountFreeGemsLeft(), 0);
    EXPECT_FALSE(Rules().HasGemsNews());
    EXPECT_NEAR(double(Rules().GetSecondsToFreeGems()), 86400, 60);
}
