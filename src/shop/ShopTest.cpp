#include "shop/Shop.h"

#include "compose/TestGame.h"
#include "economy/wallet/Wallet.h"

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
