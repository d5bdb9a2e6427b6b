#include "app/kernel/Gestures.h"

#include <gtest/gtest.h>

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
