#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/scene/TestGround.h"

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
    /// A collider on an object of its own inside this one.
    Collider& AddInside(Object& object, Vec2 at, float radius) {
        Object& part = object.AddChild("part");
        part.SetPosition(at);
        part.SetActive(false);
        Collider& collider = part.Add<Collider>(*engine.project);
        collider.radius = radius;
        part.SetActive(true);
        return collider;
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
    const auto a = ground.Add({0, 0}, 0.5f, true);
    ground.Add({0.2f, 0}), ground.Add({-0.2f, 0});
    int told = 0;
    const auto s = a.collider->Entered().Subscribe([&](const Contact& contact) {
        told++;
        contact.other->Owner().Destroy();
        a.object->SetActive(false);
    });
    ground.Steps(3);
    EXPECT_EQ(told, 1) << "the second contact is void once this one is off";
    EXPECT_FALSE(ground.engine.physics.IsAtRest());
    a.object->SetActive(true);
    ground.Steps(3);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(ground.engine.physics.BodyCount(), 1);
    EXPECT_TRUE(ground.engine.physics.IsAtRest()) << "it is off, as in a pool";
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

TEST(Physics, APooledObjectStartsANewLifeInsideAHandler) {
    Ground ground;
    const auto area = ground.Add({0, 0}, 1, true), shot = ground.Add({0.2f, 0}), enemy = ground.Add({0.4f, 0});
    int told = 0, left = 0, again = 0;
    Subscriptions all;
    all += area.collider->Entered().Subscribe([&](const Contact&) {
        if (told++) return;
        for (const auto& pooled : {shot, enemy}) {
            pooled.object->SetActive(false);
            pooled.object->SetPosition({50, 0});
            pooled.object->SetActive(true);
        }
    });
    all += area.collider->Left().Subscribe([&](const Contact&) { left++; });
    all += shot.collider->Entered().Subscribe([&](const Contact& contact) {
        again++;
        EXPECT_GT(contact.point.x, 40) << "only what happens in the new life";
    });
    ground.Steps(3);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(left, 0);
    EXPECT_EQ(again, 1) << "the two meet once more, at the new place";
}

TEST(Physics, AChildsColliderBelongsToTheBodyAroundIt) {
    Ground ground;
    const auto ship = ground.Add({0, 0}, 0.2f), stone = ground.Add({5, 0});
    stone.body->SetKind(BodyKind::Static);
    Collider& drill = ground.AddInside(*ship.object, {1, 0}, 0.5f);
    int entered = 0;
    const auto s = drill.Entered().Subscribe([&](const Contact& contact) {
        entered++;
        EXPECT_EQ(contact.other, stone.collider);
    });
    EXPECT_EQ(drill.GetBody(), ship.body);
    ship.body->SetVelocity({5, 0});
    ground.Steps(60);
    EXPECT_EQ(entered, 1);
    EXPECT_NEAR(ship.body->Place().x, 3, 0.05) << "the stone stops the drill, and with it the ship";

    // off while the ship is off: when the ship comes back, its drill must not push
    ship.object->SetActive(false);
    drill.SetActive(false);
    ship.object->SetActive(true);
    ship.body->SetVelocity({5, 0});
    ground.Steps(30);
    EXPECT_NEAR(ship.body->Place().x, 4.3, 0.05);
    ship.object->SetPosition({0, 0});
    drill.SetActive(true);
    ship.body->SetMass(2);
    ship.body->SetVelocity({0, 0});
    ship.body->AddForce({100, 0});
    ground.Steps(1);
    EXPECT_NEAR(ship.body->Velocity().x, 100 * Clock::Step / 2, 0.01) << "the mass is the one given";

    // a part that another object takes over leaves the old body
    drill.Owner().SetParent(*stone.object);
    ship.object->Destroy();
    ground.Steps(2);
    EXPECT_EQ(drill.GetBody(), stone.body);
    EXPECT_NEAR(drill.Bounds().Centre().x, 6, 0.01);
}

TEST(Physics, GrowingInPlaceKeepsTheContact) {
    Ground ground;
    const auto stone = ground.Add({0, 0}, 0.5f, true), ball = ground.Add({0.8f, 0});
    int entered = 0, left = 0, stayed = 0;
    Subscriptions all;
    all += stone.collider->Entered().Subscribe([&](const Contact&) { entered++; });
    all += stone.collider->Left().Subscribe([&](const Contact&) { left++; });
    ground.Steps(2);
    all += ball.collider->Stayed().Subscribe([&](const Contact&) { stayed++; });
    for (int i = 1; i <= 10; i++) {
        stone.object->SetScale(1 + 0.1f * float(i));
        ground.Steps(1);
    }
    EXPECT_EQ(entered, 1);
    EXPECT_EQ(left, 0);
    EXPECT_EQ(stayed, 10) << "also for who asks while they touch";
    EXPECT_NEAR(stone.collider->Bounds().w, 2, 0.01);
    stone.object->SetScale(0.1f);
    ground.Steps(1);
    EXPECT_EQ(left, 1);
}

TEST(Physics, TurningAShipDoesNotHoldItBack) {
    Ground ground;
    const auto ship = ground.Add({0, 0});
    ship.body->SetVelocity({10, 0});
    for (int frame = 1; frame <= 120; frame++) {
        ground.engine.Frame(1.0 / 60);
        ship.object->SetRotation(float(frame * 7));
    }
    EXPECT_NEAR(ship.body->Place().x, 20, 0.21);
}

TEST(Physics, LayersTouchAsTheDataSays) {
    TestGround assets({{"../config/PhysicsLayers.json", R"({"Ship": [], "Stone": ["Ship"], "Shot": ["Stone"]})"}});
    Ground ground;
    EXPECT_EQ(Layers::Mask({"Ship", "Shot"}), 5u);
    EXPECT_THROW(Layers::Mask({"Cloud"}), std::invalid_argument);
    const auto stone = ground.Add({0, 0}, 0.5f, true), ship = ground.Add({0.1f, 0}), shot = ground.Add({0, 0.1f});
    stone.object->SetLayer(1);
    shot.object->SetLayer(2);
    std::vector<Collider*> stoneMet, shotMet;
    Subscriptions all;
    all += stone.collider->Entered().Subscribe([&](const Contact& contact) { stoneMet.push_back(contact.other); });
    all += shot.collider->Entered().Subscribe([&](const Contact& contact) { shotMet.push_back(contact.other); });
    ground.Steps(3);
    EXPECT_EQ(stoneMet.size(), 2u);
    EXPECT_EQ(shotMet, std::vector{stone.collider}) << "never the ship";
    std::vector<Collider*> found;
    ground.engine.physics.Overlap({0, 0}, 1, Layers::Mask({"Ship"}), found);
    EXPECT_EQ(found, std::vector{ship.collider});
    ship.object->Destroy();
    ground.engine.physics.Overlap({0, 0}, 1, Layers::All, found);
    EXPECT_EQ(found.size(), 2u) << "the dying are gone at once";
}
