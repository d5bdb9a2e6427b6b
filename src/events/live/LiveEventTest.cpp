#include "events/live/LiveEvent.h"

#include "backend/time/Timers.h"
#include "compose/TestGame.h"
#include "planets/data/PlanetServices.h"
#include "prompts/notices/Notifications.h"
#include "prompts/PromptService.h"
#include "social/mailbox/LocalMailbox.h"

namespace {
constexpr int64_t Hour = 3600, Day = 24 * Hour;
constexpr LiveEventKind FestivalKind{.id = "LuckyDraw",
                                     .name = "VoidBreaker",
                                     .toggle = &FeatureToggleConfig::LuckyDraw,
                                     .letter = "Festival",
                                     .titleKey = "PLANET_TITLE"};

/// What outlives its menus.
struct FestivalSave {
    LiveEventRecord record;
    int waiting = 0;  // rewards
    std::string story;
};
class Festival : public LiveEvent {
public:
    Festival(LiveEventGround& ground, FestivalSave& saved, const LiveEventKind& kind = FestivalKind)
        : LiveEvent(kind, ground), _saved(saved) {
        Initialize();
        _heard = Activated().Subscribe([this](bool isOn) { _saved.story += isOn ? "on " : "off "; });
    }
    ~Festival() override { Dispose(); }

protected:
    bool HasRotation(int rotationId) const override { return rotationId < 9; }
    LiveEventRecord GetRecord() const override { return _saved.record; }
    void Begin(const ScheduleEventConfig& event) override {
        _saved.record = {event.Id, event.RotationId};
        _saved.story += "begin" + std::to_string(event.Id) + " ";
    }
    void GoOn(const ScheduleEventConfig& event) override { _saved.story += "go" + std::to_string(event.Id) + " "; }
    std::vector<RewardData> TakeRewardsLeft() override {
        return std::vector<RewardData>(size_t(std::exchange(_saved.waiting, 0)), {RewardType::Resource, "Gems", 5});
    }
    void Reset() override {
        _saved.story += "end" + std::to_string(_saved.record.EventId) + " ";
        _saved.record = {};
    }

private:
    FestivalSave& _saved;
    Subscription _heard;
};

struct LiveEvents : testing::Test {
    TestGame game{MenuTest::Options("live")};
    LiveEventGround& ground = game.Service<LiveEventGround>();
    FestivalSave saved;
    std::unique_ptr<Festival> festival;
    const int64_t now = ground.time.CurrentTimeSeconds();

    LiveEvents() {
        ground.configs.FeatureToggles.LuckyDraw = true;
        for (int planet = 0; planet < 6; planet++) game.Service<PlanetRepository>().SetMaxLevelReached(planet, 10);
    }
    void Schedule(std::vector<ScheduleEventConfig> dates) { ground.configs.schedules["LuckyDraw"] = {dates}; }
    /// The menu is left for so long, and opens again.
    void Return(int64_t seconds = 0) {
        festival.reset();
        game.engine->clock.MoveUtc(seconds * 1000);
        festival = std::make_unique<Festival>(ground, saved);
    }
    std::string Story() { return std::exchange(saved.story, ""); }
    /// Those of this event, as they would go out if the game were left now.
    std::vector<LocalNotificationData> Reminders() {
        auto all = ground.reminders.GenerateLocalNotifications();
        std::erase_if(all, [](const auto& reminder) { return !reminder.NotificationId.starts_with("VoidBreaker"); });
        return all;
    }
    std::string Letters() {
        std::string text;
        for (const MailboxMessage& letter : ground.letters.GetMailbox()) text += letter.MessageId + " ";
        return text;
    }
};
}  // namespace

TEST_F(LiveEvents, BeginGoOnAndEnd) {
    Schedule({{1, 2, now, now + 7 * Day}, {2, 3, now + 7 * Day, now + 9 * Day}, {3, 9, now + 9 * Day, now + 12 * Day}});
    Return();
    EXPECT_EQ(Story(), "begin1 go1 on ") << "whoever comes late hears it, too";
    EXPECT_TRUE(ground.prompts.GetPromptById("LuckyDraw"));
    EXPECT_NEAR(festival->GetSecondsLeft(), 7 * Day, 5);
    Return(Day);
    EXPECT_EQ(Story(), "go1 on ");
    saved.waiting = 150;
    festival.reset();
    EXPECT_TRUE(ground.timers.IsActive(FestivalKind.TimerId())) << "scenes of the event read it";
    Return(6 * Day + 10);
    EXPECT_EQ(Story(), "end1 begin2 go2 on ");
    EXPECT_EQ(Letters(), "Festival_1_r2 ");
    EXPECT_EQ(ground.letters.GetMessage("Festival_1_r2")->Rewards.size(), 150u);

    // while the menu is open, and into one that the tables do not know
    game.engine->clock.MoveUtc(2 * Day * 1000);
    game.Frames(3);
    EXPECT_EQ(Story(), "end2 off ");
    EXPECT_FALSE(festival->GetCurrent() || ground.prompts.GetPromptById("LuckyDraw"));
    EXPECT_EQ(Letters(), "Festival_1_r2 ") << "nothing was left";
}

TEST_F(LiveEvents, AnOlderOneIsClosedFirst) {
    Schedule({{5, 1, now, now + Day}});
    saved = {.record = {4, 3}, .waiting = 1};
    Return();
    EXPECT_EQ(Story(), "end4 begin5 go5 on ");
    EXPECT_EQ(Letters(), "Festival_4_r3 ");
    // one whose rotation is gone from the tables leaves no letter, and does not come back at each start
    saved = {.record = {3, 12}, .waiting = 1};
    Return();
    EXPECT_EQ(Story(), "end3 begin5 go5 on ");
    EXPECT_EQ(Letters(), "Festival_4_r3 ");
}

TEST_F(LiveEvents, OpenWithTheServersSwitch) {
    ground.configs.FeatureToggles.LuckyDraw = false;
    Schedule({{1, 2, now, now + Day}});
    Return();
    EXPECT_EQ(Story(), "off ");
    ground.configs.FeatureToggles.LuckyDraw = true;
    ground.fetched.OnConfigsFetched.Raise();
    ground.fetched.OnConfigsFetched.Raise();
    EXPECT_EQ(Story(), "begin1 go1 on ");
}

TEST_F(LiveEvents, AreNotAnnouncedInTheirLastHours) {
    for (const int64_t left : {3 * Hour, Hour, 60L}) {
        Schedule({{1, 2, now - Day, now + left}});
        Return();
        EXPECT_EQ(bool(ground.prompts.GetPromptById("LuckyDraw")), left == 3 * Hour) << left;
    }
}

TEST_F(LiveEvents, RemindOfTheirBeginAndEnd) {
    struct Case {
        int64_t from, until;
        const char* reminder;
        int64_t delay;
        bool remindsADayAhead = false;
    };
    for (const Case& c : {Case{5 * Hour, 50 * Hour, "VoidBreakerStart", 5 * Hour}, Case{-Hour, 30 * Hour, "", 0},
                          Case{-Hour, 20 * Hour, "VoidBreakerEnd", 2 * Hour}, Case{-Hour, Hour, "", 0},
                          Case{-Hour, 30 * Hour, "VoidBreakerEnd", 6 * Hour, true}, Case{-Hour, 20 * Hour, "", 0, true},
                          Case{-5 * Hour, -Hour, "", 0}}) {
        Schedule({{1, 1, now + c.from, now + c.until}});
        saved = {};
        LiveEventKind kind = FestivalKind;
        kind.remindsADayAhead = c.remindsADayAhead;
        const Festival opened(ground, saved, kind);
        std::string found;
        for (const LocalNotificationData& reminder : Reminders()) {
            found += reminder.NotificationId;
            EXPECT_NEAR(double(reminder.TimeDelay), double(c.delay), 5);
        }
        EXPECT_EQ(found, c.reminder) << c.from / Hour << " to " << c.until / Hour;
    }
}

TEST_F(LiveEvents, RemindInTimeWhoeverLeavesTheGameLate) {
    Schedule({{1, 1, now + 5 * Hour, now + 50 * Hour}});
    Return();
    festival.reset();  // he flies
    game.engine->clock.MoveUtc(3 * Hour * 1000);
    ASSERT_EQ(Reminders().size(), 1u);
    EXPECT_NEAR(double(Reminders()[0].TimeDelay), 2 * Hour, 5);
    game.engine->clock.MoveUtc(3 * Hour * 1000);
    EXPECT_TRUE(Reminders().empty()) << "its moment has passed";
}
