#include "compose/TestGame.h"
#include "store/films/Films.h"

namespace {
struct FilmClient : IRewardedAdsClient {
    Clock& clock;
    bool isReady = false, isMissing = false;
    std::vector<double> loads;  // when
    explicit FilmClient(Clock& of) : clock(of) {}
    Task<bool> Start() override { co_return true; }
    void Load() override {
        loads.push_back(clock.RealTime());
        isReady = !isMissing;
        isReady ? loaded.Raise({}) : notLoaded.Raise({});
    }
    bool IsReady() const override { return isReady; }
    void Show(std::string) override { isReady = false; }
};
}  // namespace

TEST(Films, OneIsLoadedAtATimeForTheWholeGameAlsoWhileAFightStandsStill) {
    TestGame game({.dataFolder = TestFolder("films")});
    Container& project = *game.engine->project;
    FilmClient client(game.engine->clock);
    AdsEvents events;
    AdsMediationService films(client, events, project.Get<AnalyticsService>(), project.Get<AppStateHandler>());
    client.isMissing = true;
    films.Initialize();
    const TimeBrake frozen(game.engine->clock);
    game.Frames(60 * 32);
    ASSERT_EQ(client.loads.size(), 5u);
    for (size_t i = 1; i < client.loads.size(); i++)
        EXPECT_NEAR(client.loads[i] - client.loads[i - 1], double(1 << i), 0.1);
    client.isMissing = false;
    game.Frames(60 * 40);
    EXPECT_EQ(client.loads.size(), 6u) << "one waits; nobody asks for more";

    std::string heard;
    Subscriptions all;
    all += events.OnRewardedAdDisplaySuccessEvent.Signal().Subscribe([&] { heard += "shown "; });
    all += events.OnRewardedAdReceiveRewardEvent.Signal().Subscribe([&] { heard += "reward "; });
    all += events.OnRewardedAdHiddenEvent.Signal().Subscribe([&] { heard += "hidden "; });
    films.ShowRewardedAd("one");
    films.ShowRewardedAd("two");
    game.engine->SetFocus(false);
    client.shown.Raise({});
    client.rewarded.Raise({});
    client.rewarded.Raise({});  // one film, one reward
    game.Frames(5);
    EXPECT_EQ(client.loads.size(), 6u) << "none is loaded while one plays";
    client.hidden.Raise({});
    EXPECT_EQ(heard, "");
    game.engine->SetFocus(true);
    EXPECT_EQ(heard, "shown reward hidden ");
    game.Frames(5);
    EXPECT_EQ(client.loads.size(), 7u);
}

TEST(Films, WhoBoughtNoAdsIsRewardedAtOnceEvenWhereThereAreNone) {
    TestGame game({.dataFolder = TestFolder("no-films")});
    game.engine->project->Get<ServiceControl>().Steer("ads next 9 none");
    std::string heard;
    const Subscription reward = game.Service<AdsEvents>().OnRewardedAdReceiveRewardEvent.Subscribe(
        [&](const AdEvent& film) { heard += film.Placement; });
    game.Service<GameAdsService>().Watch("one");
    game.Frames(10);
    EXPECT_EQ(heard, "");
    game.Service<AdsRepository>().SetNoAdsActive(true);
    game.Service<GameAdsService>().Watch("two");
    EXPECT_EQ(heard, "two");
}
