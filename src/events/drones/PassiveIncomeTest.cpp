#include "events/drones/PassiveIncome.h"

#include <gtest/gtest.h>

#include "compose/TestGame.h"
#include "persistence/records/Economy.h"
#include "persistence/records/Events.h"
#include "persistence/SaveCommands.h"
#include "planets/data/PlanetServices.h"
#include "power/boosters/LifetimeBoosters.h"
#include "store/sale/IapEvents.h"

namespace {
constexpr int64_t Minute = 60'000, Hour = 60 * Minute, Day = 24 * Hour;

/// The whole game in its menu, with some planets behind the player.
struct Drones : MenuTest {
    PassiveIncomeService* drones = nullptr;

    Drones() : MenuTest("drones") {
        drones = &game.Service<PassiveIncomeService>();
        for (const int planet : {0, 1}) game.Service<PlanetNormalService>().SetPlanetMaxLevelReached(planet, 4);
        drones->Initialize();
    }
    const PassiveIncomeSave& Saved() { return game.Service<ICommandApplier>().Get<PassiveIncomeSave>(); }
    double Lies(const std::string& id) {
        drones->GenerateAndGetRewards();
        for (const RewardSave& reward : Saved().Rewards)
            if (reward.RewardId == id) return reward.Amount;
        return 0;
    }
    double PerCycle(int planet, const std::string& id) {
        return game.Service<ConfigReference<PassiveIncomeConfig>>()->Planets.Find(planet)->at(3).Get(id);
    }
};
}  // namespace

TEST_F(Drones, MineInWholeCyclesUntilTheirHoldIsFull) {
    const double load = PerCycle(0, "Resource1");
    const int64_t begin = Saved().LastGeneratedTimestamp;
    clock.MoveUtc(12 * Minute);
    EXPECT_NEAR(Lies("Resource1"), 2 * load, 1e-9);
    EXPECT_EQ(Saved().LastGeneratedTimestamp, begin + 10 * Minute);
    clock.MoveUtc(30 * Hour);
    EXPECT_NEAR(Lies("Resource1"), 290 * load, 1e-6);
    EXPECT_EQ(Saved().LastGeneratedTimestamp, clock.UtcMilliseconds());

    const double before = Has("Resource1");
    EXPECT_FALSE(drones->ClaimPassiveRewards().empty());
    EXPECT_EQ(Has("Resource1"), before + std::floor(290 * load));
    EXPECT_LT(Lies("Resource1"), 1);
    EXPECT_EQ(drones->GetPassiveTimePassed(), 0);
    EXPECT_TRUE(drones->ClaimPassiveRewards().empty());
    for (const RewardSave& reward : Saved().Rewards) EXPECT_NE(RewardType(reward.RewardType), RewardType::Chest);
}

TEST_F(Drones, TheBoosterDoublesThePileAndAllThatFollows) {
    const double load = PerCycle(1, "Resource7");
    clock.MoveUtc(10 * Minute);
    EXPECT_NEAR(Lies("Resource7"), 2 * load, 1e-9);
    auto& boosters = game.Service<LifetimeBoosterService>();
    boosters.ActivateBooster(LifetimeBoosterType::PassiveIncomeMultiplier);
    boosters.ActivateBooster(LifetimeBoosterType::PassiveIncomeTime);
    game.Service<IapEvents>().OnIapProcessSuccessValid.Raise({PassiveIncomeService::Booster});
    EXPECT_NEAR(Lies("Resource7"), 4 * load, 1e-9);
    clock.MoveUtc(9 * Day);
    EXPECT_NEAR(Lies("Resource7"), 4 * load + 2 * 2016 * load, 1e-5);
}

TEST_F(Drones, TwoFilmsADayBringAnHourEach) {
    const double load = PerCycle(0, "Resource1");
    for (const int expected : {1, 2, 2}) {
        drones->QuickClaimRewards();
        EXPECT_EQ(Has("Resource1"), expected * std::ceil(12 * load));
    }
    EXPECT_TRUE(Saved().Rewards.empty());
    clock.MoveUtc(Day);
    game.Frames(2);
    EXPECT_EQ(drones->GetQuickClaimsLeft(), 2);
}

TEST_F(Drones, AClockThatWasSetBackCostsADayAtMost) {
    clock.MoveUtc(1500 * Day);
    EXPECT_GT(Lies("Resource1"), 0);
    const double forward = Lies("Resource1");
    clock.MoveUtc(-1500 * Day);
    EXPECT_EQ(Lies("Resource1"), forward);
    clock.MoveUtc(Day + 5 * Minute);
    EXPECT_GT(Lies("Resource1"), forward);
}

TEST_F(Drones, WhatADamagedSaveMadeOfAThingIsLeftOut) {
    game.Service<ICommandApplier>().Change<PassiveIncomeSave>([](auto& save) {
        save.Rewards = {{99, "Resource1", 5}, {0, "Ship99", 5}, {0, "Resource2", 5}};
    });
    LogRecord log;
    drones->Initialize();
    EXPECT_FALSE(log.Contains("No support")) << "it is no fault of the game";
    ASSERT_EQ(Saved().Rewards.size(), 1u);
    EXPECT_EQ(Saved().Rewards[0].RewardId, "Resource2");
}
