#include <gtest/gtest.h>

TEST(Subject, EachNoticeReachesThoseWhoWereThereAndStillAre) {
    Subject<int> subject;
    std::string heard;
    Subscription second, late;
    const auto first = subject.Subscribe([&](int n) {
        heard += "a" + std::to_string(n);
        if (n != 1) return;
        second.End();  // must not hear this notice any more
        late = subject.Subscribe([&](int m) { heard += "c" + std::to_string(m); });
        subject.Raise(2);  // re-entrant
    });
    second = subject.Subscribe([&](int n) { heard += "b" + std::to_string(n); });
    subject.Raise(1);
    EXPECT_EQ(heard, "a1a2c2");
}

TEST(Subject, ErrorsAndTheEndOfTheSubjectHurtNobody) {
    LogRecord log;
    auto subject = std::make_unique<Subject<>>();
    int heard = 0;
    const auto a = subject->Subscribe([] { throw std::runtime_error("broken handler"); });
    const auto b = subject->Subscribe([&] {
        heard++;
        subject.reset();
    });
    const auto c = subject->Subscribe([&] { heard++; });
    subject->Raise();
    EXPECT_EQ(heard, 1) << "a disposed subject is silent";
    EXPECT_TRUE(log.Contains("broken handler"));
    Subscriptions group;
    group.Dispose();
    Subject<> other;
    group += other.Subscribe([&] { heard++; });
    other.Raise();
    EXPECT_EQ(heard, 1);
}

TEST(Stream, Operators) {
    Subject<int> subject;
    std::string heard;
    const auto hear = [&](const char* name) {
        return [&heard, name](auto n) { heard += name + std::to_string(int(n)) + " "; };
    };
    Subscriptions all;
    all += subject.Where([](int n) { return n > 1; }).Map([](int n) { return n * 10.0; }).Subscribe(hear("m"));
    all += subject.First().Subscribe(hear("f"));
    all += subject.StartWith(7).Subscribe(hear("s"));
    all += subject.LastOfFrame().Subscribe(hear("l"));
    all += subject.ThrottleFirst(1).Subscribe(hear("t"));
    subject.Raise(1);
    subject.Raise(2);
    TaskLoop::Get().EndFrame();
    EXPECT_EQ(heard, "s7 f1 s1 t1 m20 s2 l2 ");
    heard.clear();
    TaskLoop::Get().Frame(1.5, 1.5);
    subject.Raise(1);
    EXPECT_EQ(heard, "s1 t1 ");
    int ticks = 0;
    {
        const auto every = Every(0.5).Subscribe([&] { ticks++; });
        const auto once = After(0.5).Subscribe([&] { ticks += 100; });
        for (int i = 0; i < 20; i++) TaskLoop::Get().Frame(0.1, 0.1);
    }
    EXPECT_EQ(ticks, 104);
    EXPECT_TRUE(TaskLoop::Get().IsIdle());
    Observable<int> value(3);
    int last = 0, changes = 0;
    const auto v = value.Subscribe([&](int n) { last = n, changes++; });
    value.Set(3);
    value.Set(4);
    EXPECT_EQ(last, 4);
    EXPECT_EQ(changes, 2);
}

TEST(Observable, WhoChangesTheValueWhileSubscribingHearsThat) {
    Observable<int> value(3);
    std::vector<int> heard;
    const auto s = value.Subscribe([&](int n) {
        heard.push_back(n);
        if (n == 3) value.Set(5);
    });
    EXPECT_EQ(heard, (std::vector{3, 5}));
}

TEST(Subscriptions, EndFromInsideTheirOwnHandler) {
    Subject<> subject;
    auto group = std::make_unique<Subscriptions>();
    int heard = 0;
    // what a handler holds lives on while it runs, even after its end
    *group += subject.Subscribe([&, text = std::string("long enough to live on the heap")] {
        group.reset();
        heard += text.size() > 20;
    });
    *group += subject.Subscribe([&] { heard += 100; });
    subject.Raise();
    subject.Raise();
    EXPECT_EQ(heard, 1);
    EXPECT_FALSE(subject.IsHeard());
    ReplaySubject<int> past;
    past.Raise(1);
    past.Raise(2);
    int sum = 0;
    const auto late = past.Subscribe([&](int n) { sum = sum * 10 + n; });
    past.Raise(3);
    EXPECT_EQ(sum, 123);
}
