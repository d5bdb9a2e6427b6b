#include <gtest/gtest.h>

#include "engine/Engine.h"

namespace {
struct Ground {
    EngineOptions options;
    Engine engine{(options.isSilent = true, options)};
    struct Ball {
        Object* object;
        Body* body;
        Collider* collider;
    };
    Ball Add(Vec2 at, float radius = 0.5f, bool isTrigger = false) {
        Object& object = engine.world.Root().AddChild("ball");
        object.SetPosition(at);
        object.SetActive(false);
        Body& body = object.Add<Body>(*engine.project);
        Collider& collider = object.Add<Collider>(*engine.project);
        collider.radius = radius;
        collider.isTrigger = isTrigger;
        object.SetActive(true);
        return {&object, &body, &collider};
    }
    void Steps(int count) {
        for (int i = 0; i < count; i++) engine.Frame(Clock::Step + 1e-9);
    }
};
}  // namespace

TEST(Physics, TellsEnterStayAndExitOfTriggers) {
    Ground ground;
    const auto still = ground.Add({0, 0}, 0.5f, true), moving = ground.Add({-2, 0});
    int entered = 0, stayed = 0, left = 0;
    Subscriptions all;
    all += still.collider->Entered().Subscribe([&](const Contact& c) {
        entered++;
        EXPECT_EQ(c.other, moving.collider);
        EXPECT_GT(c.normal.x, 0.9f) << "from the other towards this one";
    });
    all += still.collider->Stayed().Subscribe([&](const Contact&) { stayed++; });
    all += still.collider->Left().Subscribe([&](const Contact&) { left++; });
    moving.body->SetVelocity({2, 0});
    ground.Steps(100);
    EXPECT_EQ(entered, 1);
    EXPECT_EQ(left, 1);
    EXPECT_NEAR(stayed, 49, 2) << "once a step while they touch";
}

TEST(Physics, HandlersMayDestroyAndSwitchOffWhatTheyTouch) {
    Ground ground;
    const auto a = ground.Add({0, 0}, 0.5f, true), b = ground.Add({0.2f, 0}), c = ground.Add({-0.2f, 0});
    int told = 0;
    const auto s = a.collider->Entered().Subscribe([&](const Contact& contact) {
        told++;
        contact.other->Owner().Destroy();
        a.object->SetActive(false);
    });
    ground.Steps(3);
    EXPECT_EQ(told, 1) << "the second contact is void once this one is off";
    a.object->SetActive(true);
    ground.Steps(3);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(ground.engine.physics.BodyCount(), 1);
}

TEST(Physics, QueriesSeeWhatCodeHasJustMoved) {
    Ground ground;
    const auto a = ground.Add({0, 0}), b = ground.Add({5, 0});
    b.object->SetLayer(3);
    std::vector<Collider*> found;
    ground.engine.physics.Overlap({10, 0}, 1, Layers::All, found);
    EXPECT_TRUE(found.empty());
    a.object->SetPosition({10, 0});
    ground.engine.physics.Overlap({10, 0}, 1, Layers::All, found);
    ASSERT_EQ(found.size(), 1u);
    std::vector<Hit> hits;
    ground.engine.physics.Cast({20, 0}, {0, 0}, Layers::All, hits);
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].collider, a.collider);
    EXPECT_NEAR(hits[0].distance, 9.5f, 0.01f);
    ground.engine.physics.Cast({20, 0}, {0, 0}, 1u << 3, hits);
    EXPECT_EQ(hits.size(), 1u);
    a.object->SetScale(4);
    EXPECT_NEAR(ground.engine.physics.CastFirst({20, 0}, {0, 0}, Layers::All)->distance, 8, 0.01f);
    EXPECT_NEAR(a.collider->ClosestPoint({20, 0}).x, 12, 0.01f);
}

TEST(Physics, BodiesAreShownBetweenTheirLastTwoSteps) {
    Ground ground;
    const auto ball = ground.Add({0, 0});
    ball.body->SetVelocity({10, 0});
    ground.Steps(2);
    ground.engine.Frame(Clock::Step / 2);
    EXPECT_NEAR(ball.object->Position().x, 0.3f, 0.011f);
    EXPECT_NEAR(ball.body->Place().x, 0.4f, 0.001f);
    ball.object->SetPosition({-5, 0});  // code has the last word
    ground.Steps(1);
    EXPECT_NEAR(ball.body->Place().x, -4.8f, 0.21f);
}
