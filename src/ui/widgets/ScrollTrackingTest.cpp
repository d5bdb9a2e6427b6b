#include "ui/widgets/ScrollTracking.h"

#include <gtest/gtest.h>

#include "engine/scene/TestGround.h"

TEST(ScrollTracking, KnowsTheRowThatHasReachedTheTop) {
    TestGround ground(
        {{"List.xml",
          "<canvas><stack fill='Both'><scroll name='list' width='400' height='300'><column name='rows'>"
          "<box height='200'/><box height='200'/><box height='200'/><box height='200'/><box height='200'/>"
          "</column></scroll></stack></canvas>"},
         {"Short.xml",
          "<canvas><stack fill='Both'><scroll name='list' width='400' height='300'><column name='rows'>"
          "<box height='150'/><box height='150'/></column></scroll></stack></canvas>"}});
    ground.engine->ui.SetScreen({1080, 1920});
    using namespace ScrollRectExtensions;
    const auto rowsOf = [](const Object& view) { return view.Find("rows")->Get<Element>()->Children(); };
    Tweens& tweens = ground.engine->tweens;
    Object& longView = ground.Make("List");
    auto& list = *longView.Find("list")->Get<ScrollView>();
    ground.Frames(2);
    const auto rows = rowsOf(longView);
    Subject<Element*> onTop;
    std::vector<Element*> heard;
    const auto hears = onTop.Subscribe([&](Element* row) { heard.push_back(row); });
    const auto tracking = EnableScrollTracking(list, rows, onTop);

    EXPECT_FALSE(ScrollTo(tweens, list, *rows[2]).IsRunning()) << "it is there at once";
    EXPECT_EQ(list.Offset(), 400);
    EXPECT_EQ(heard, std::vector{rows[2]});
    ScrollTo(tweens, list, *rows[2], 0, 1, 0);
    EXPECT_EQ(list.Offset(), 300) << "its lower edge at that of the view";
    EXPECT_EQ(heard.back(), rows[1]);
    ScrollTo(tweens, list, *rows[4]);
    EXPECT_EQ(list.Offset(), 700) << "no further than the list goes";
    EXPECT_TRUE(ScrollTo(tweens, list, *rows[0], 0.2f).IsRunning());
    ground.Frames(15);
    EXPECT_EQ(list.Offset(), 0);
    EXPECT_EQ(heard.back(), rows[0]);

    Object& shortView = ground.Make("Short");
    auto& whole = *shortView.Find("list")->Get<ScrollView>();
    ground.Frames(2);
    ScrollTo(tweens, whole, *rowsOf(shortView)[1]);
    EXPECT_EQ(whole.Offset(), 0) << "as high as its view: there is nowhere to go";
    EXPECT_TRUE(IsTopPastViewport(whole, *rowsOf(shortView)[1]));
}
