#include "backend/cloud/CloudConflicts.h"

#include <gtest/gtest.h>

#include "persistence/records/Economy.h"

TEST(CloudConflicts, PurchasesOfTheReplacedSaveAreAddedOnce) {
    IapSave kept, replaced;
    kept.PurchasesCount = 2;
    kept.PurchaseSuccess = {{"GemsPack", 2}};  // one of them from an old version, which only counted
    kept.Orders = {{"GemsPack", {"first"}}};
    replaced.PurchaseSuccess = {{"GemsPack", 3}, {"NoAds", 1}};
    replaced.Orders = {{"GemsPack", {"first", "second"}}, {"NoAds", {"third"}}};
    replaced.UnconfirmedOrders = {"order third"};
    EXPECT_EQ(AddPurchases(kept, replaced), (std::vector<std::string>{"GemsPack", "NoAds"}));
    EXPECT_EQ(kept.PurchasesCount, 4);
    for (const char* product : {"GemsPack", "NoAds"})
        EXPECT_EQ(kept.PendingIap.GetValueOrDefault(product).size(), 1u) << product;
    EXPECT_EQ(kept.UnconfirmedOrders, replaced.UnconfirmedOrders) << "the store will report this order again";
    EXPECT_TRUE(AddPurchases(kept, replaced).empty());
    EXPECT_EQ(kept.UnconfirmedOrders.size(), 1u);
}
