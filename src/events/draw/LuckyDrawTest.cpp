#include "events/draw/LuckyDraw.h"

#include <gtest/gtest.h>

#include "engine/core/Random.h"

TEST(LuckyDraw, EachCardIsWonOnceAsOftenAsThePlayerIsToldAndCostsMore) {
    LuckyDrawConfigurationAsset tables;
    tables.Load();
    for (const auto& [rotation, config] : tables.Draws) {
        ASSERT_TRUE(config.IsWhole());
        for (uint64_t seed = 0; seed < 20; seed++) {
            Random random(seed);
            LuckyDraw draw(config, {});
            double price = 0;
            for (size_t left = config.Slots.size(); left > 0; left--) {
                EXPECT_GT(draw.GetGemsPrice(), price);
                price = draw.GetGemsPrice();
                double told = 0;
                const auto chances = draw.GetRewardsDropChances();
                for (size_t i = 0; i < chances.size(); i++) {
                    EXPECT_EQ(chances[i].ProbabilityPercent > 0, i < left) << "those that are won come last";
                    told += chances[i].ProbabilityPercent;
                }
                EXPECT_NEAR(told, 100, 1e-9);
                EXPECT_FALSE(draw.ClaimedAllRewards());
                const int slot = draw.Draw(random).SlotId;
                EXPECT_TRUE(draw.IsClaimed(slot));
                EXPECT_EQ(draw.Saved().ClaimedSlots.size(), config.Slots.size() - left + 1) << "never one twice";
                draw = LuckyDraw(config, draw.Saved());  // it goes on after a restart
            }
            EXPECT_TRUE(draw.ClaimedAllRewards());
        }
    }
}

TEST(LuckyDraw, ATableThatWasChangedMeanwhileStopsNobody) {
    const LuckyDrawConfigData config{.Slots = {{1, 1, 0, {"Resource", "Gems", 1}}, {2, 1, 0, {"Resource", "Gems", 2}}},
                                     .GemPrices = {{1, 10}, {2, 20}}};
    Random random(1);
    LuckyDraw draw(config, {.SpinsCount = 5, .ClaimedSlots = {1, 7, 8, 9, 10}, .Rewards = {{2, {0, "Coins", 5}}}});
    EXPECT_TRUE(draw.ContainsReplacedRewards());
    EXPECT_EQ(draw.GetGemsPrice(), 20);
    EXPECT_EQ(draw.Draw(random).RewardData.RewardId, "Coins");
    EXPECT_TRUE(draw.ClaimedAllRewards());

    LuckyDrawConfigData cut = config;
    cut.GemPrices = {{1, 10}};
    EXPECT_FALSE(cut.IsWhole());
}
