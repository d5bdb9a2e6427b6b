#include <gtest/gtest.h>

#include "app/kernel/Gestures.h"
#include "app/kernel/Kernel.h"

TEST(Notation, PrintsLargeNumbersShort) {
    struct Case {
        double number;
        const char *floor, *ceiling;
    };
    for (const Case& c : {Case{0.4, "0", "1"},
                          {999.4, "999", "1000"},
                          {1000, "1K", "1K"},
                          {1234, "1.23K", "1.24K"},
                          {12345.678, "12.3K", "12.4K"},
                          {999999, "999K", "1M"},
                          {1.5e6, "1.5M", "1.5M"},
                          {123456789, "123M", "124M"},
                          {1e15, "1aa", "1aa"},
                          {2.5e30, "2.5af", "2.5af"},
                          {-5000, "-5000", "-5000"},
                          {1.01e22, "10.1ac", "10.1ac"},
                          {1e23, "100ac", "100ac"},
                          {1e90, "1az", "1az"},
                          {1e93, "1ba", "1ba"}}) {
        EXPECT_EQ(NotationHelper::ToNotationFloor(c.number), c.floor) << c.number;
        EXPECT_EQ(NotationHelper::ToNotationCeiling(c.number), c.ceiling) << c.number;
    }
    const std::pair<double, const char*> stats[]{{0.0765, "0.07"}, {0.29, "0.29"}, {2.5, "2.5"},
                                                 {9.999, "9.99"},  {10.9, "10"},   {1234, "1.23K"}};
    for (const auto& [number, text] : stats) EXPECT_EQ(NotationHelper::ToNotationStat(number), text);
}

TEST(TimeTexts, EachLengthHasItsForm) {
    struct Case {
        double seconds;
        const char *countdown, *brief, *timer, *duration;
    };
    for (const Case& c : {Case{7.9, "7s", "7s", "00:07", "7s"},
                          {60, "1m 00s", "1m 00s", "01:00", "1m"},
                          {61, "1m 01s", "1m 01s", "01:01", "1m 1s"},
                          {3600, "1h 00m 00s", "1h 00m", "01:00:00", "1h"},
                          {3725, "1h 02m 05s", "1h 02m", "01:02:05", "1h 2m"},
                          {86399, "23h 59m 59s", "23h 59m", "23:59:59", "23h 59m"},
                          {86700, "1d 00h 05m", "1d 00h", "24:05:00", "1d 0h 5m"},
                          {200000, "2d 07h 33m", "2d 07h", "55:33:20", "2d 7h 33m"}}) {
        EXPECT_EQ(TimeTexts::ToCountdownString(c.seconds), c.countdown);
        EXPECT_EQ(TimeTexts::ToShortCountdownString(c.seconds), c.brief);
        EXPECT_EQ(TimeTexts::ToGameTimerString(c.seconds), c.timer);
        EXPECT_EQ(TimeTexts::ToDurationString(c.seconds), c.duration);
    }
}

TEST(Rarity, SubTiersStandBetweenTheirTiers) {
    using namespace RarityExtensions;
    EXPECT_TRUE(IsHigherThan(Rarity::Epic1, Rarity::Epic));
    EXPECT_TRUE(IsHigherThan(Rarity::Legendary, Rarity::Epic2));
    EXPECT_TRUE(IsLowerThen(Rarity::Unique, Rarity::Common));
    EXPECT_EQ(NormalizeRarity(Rarity(77)), 0);
    EXPECT_EQ(ToLocalizedString(Rarity(77)), "");
}

TEST(Gestures, OnlyAQuickSidewaysMoveIsASwipe) {
    const SimpleHorizontalSwipe swipe(0.51f, 0.5);
    const auto data = [](Vec2 delta, double seconds) { return GestureData{{}, delta, 0, seconds}; };
    EXPECT_TRUE(swipe.IsGestureRecognised(data({10, 0}, 0.3)));
    EXPECT_FALSE(swipe.IsGestureRecognised(data({10, 0}, 0.6)));
    EXPECT_TRUE(swipe.IsGestureRecognised(data({-10, -1}, 0.3)));
    EXPECT_FALSE(swipe.IsGestureRecognised(data({10, -30}, 0.3)));
    EXPECT_FALSE(swipe.IsGestureRecognised(data({0, 0}, 0.3))) << "without movement there is no direction";
    EXPECT_EQ(swipe.ConsumeGesture(data({-10, 0}, 0.3)), GestureDirection::Left);
}
