#include <gtest/gtest.h>

#include "app/config/ConfigLoader.h"
#include "combat/effects/VfxController.h"
#include "combat/fight/FightEvents.h"
#include "combat/perks/PerkHooks.h"
#include "combat/ship/Gravity.h"
#include "combat/ship/ShipPerks.h"
#include "combat/weapons/LaserModes.h"
#include "combat/weapons/TargetSearch.h"
#include "combat/weapons/WeaponPresenter.h"
#include "engine/Engine.h"
#include "power/equipment/ItemCatalogue.h"
#include "power/ships/ShipData.h"
#include "ui/audio/Audio.h"

namespace {
WeaponValues TestWeapon() {
    WeaponValues values;
    values.WeaponId = "Test";
    values.DamageMultiplier = 0.5;
    values.ExplosionDamageMultiplier = 0.25;
    values.ExplosionRadius = 2;
    values.FireRate = 2;
    values.TargetRadius = 9;
    values.WeaponSpread = 120;
    values.MaxEnergy = 100;
    values.ActivationSeconds = 3;
    return values;
}
ShipValues TestShip() {
    ShipValues values;
    values.MaxHealth = 100;
    values.Damage = 10;
    return values;
}

/// Notes who was hit, and how hard.
struct HitList : IWeaponDamageResolver {
    struct Hit {
        std::string name;
        double damage;
    };
    std::vector<Hit> hits;
    WeaponDamageResults ApplyDamage(const WeaponDamageParameters& p, HitObjects objects) override {
        WeaponDamageResults results;
        for (const Object* object : objects) {
            hits.push_back({object->Name(), p.ShipDamage * p.DamageMultiplier * p.FireModeMultiplier});
            results.push_back({false, hits.back().damage, 0, 1});
        }
        return results;
    }
    int Count(std::string_view name) const {
        return int(std::ranges::count_if(hits, [&](const Hit& hit) { return hit.name == name; }));
    }
};

/// A place where the game's own weapons shoot.
struct Ground {
    Engine engine{[] {
        EngineOptions options;
        options.isSilent = true;
        return options;
    }()};
    Container& services = *engine.project;
    HitList damage;
    TargetSearch targets{engine.physics, {"Resource", "Enemy", "Core"}, {"Enemy", "Resource", "Core"}};
    std::unique_ptr<Weapon> weapon;
    Ground() {
        RegisterPools();
        RegisterWeapons();
        RegisterFightEffects();
        services.Bind<ConfigLoaderService>();
        services.BindFactory<PoolService>(
            [](Container& c) { return new PoolService(c.Get<World>(), c.Get<Templates>(), c); });
        ConfigAssetHelper::InstallConfig<AudioConfig>(services);
        services.Bind<AudioService>();
        services.Bind<FightEvents>();
        services.Bind<GravityService>();
        services.BindInstance<IWeaponTargetResolver>(targets);
        services.BindInstance<IWeaponDamageResolver>(damage);
        InstallFightEffects(services);
        InstallWeapons(services);
        services.Start();
    }
    Object& Target(const char* name, Vec2 at, const char* layer = "Enemy") {
        Object& target = engine.world.Root().AddChild(name);
        target.SetTag(layer);
        target.SetLayer(Layers::Find(layer));
        target.SetPosition(at);
        target.Add<Collider>(services);
        return target;
    }
    BaseWeaponView& Mount(const char* name, const WeaponValues& values = TestWeapon()) {
        weapon = std::make_unique<Weapon>(values);
        weapon->ShipTotalDamage = 10;
        auto& view = engine.templates.Instantiate<BaseWeaponView>(name, engine.world.Root(), services);
        view.Init(*weapon);
        Seconds(0.05);
        return view;
    }
    void Seconds(double seconds) {
        for (; seconds > 1e-6; seconds -= 0.02) engine.Frame(0.02);
    }
    size_t InFlight() {
        size_t count = 0;
        for (const auto* shot : engine.world.Root().GetAll<WeaponProjectileView>()) count += !shot->IsInPool;
        return count;
    }
};

PerkData Perk(PerkType type) {
    PerkData perk;
    perk.Type = type;
    return perk;
}
}  // namespace

TEST(Weapon, EnergyStaysWithinItsBoundsAndTellsEachRealChange) {
    Weapon weapon(TestWeapon());
    std::vector<double> seen;
    const auto heard = weapon.Energy.Changed().Subscribe([&](double energy) { seen.push_back(energy); });
    weapon.Activate();
    EXPECT_FALSE(weapon.IsActive) << "an empty weapon never fires";
    Stat<double> charger(0.5, "Test");
    weapon.EnergyMultiplier.AddMultiplier(charger);
    weapon.AddEnergy(10);
    weapon.AddEnergy(1000);
    weapon.AddEnergy(1);
    weapon.RemoveEnergy(0.3);
    weapon.Stop();
    weapon.Stop();
    EXPECT_EQ(seen, (std::vector<double>{15, 100, 90, 0}));
}

namespace {
struct Cycle {
    struct View : IWeaponView {
        Subject<> destroyed;
        int shots = 0;
        bool isGone = false;
        const Stream<>& GetOnDestroy() override { return destroyed; }
        bool IsDestroyed() const override { return isGone; }
        void TryAndFire() override { shots++; }
        void ActivateFireMode(const PerkData&) override {}
        void DeactivateFireMode(PerkType) override {}
        void SetOnDamageResult(Subject<WeaponDamageResults>&) override {}
    } view;
    Random random;
    Ship ship{TestShip(), random};
    Clock clock{0};
    Weapon weapon{TestWeapon()};
    IWeaponEvents events;
    FightEvents fight;
    IPerksHandlerService handlers;
    IPerkHandlerEvents hooks;
    WeaponPerkHandler handler{weapon, view};
    Subject<double> collected;
    Subject<WeaponDamageResults> hits;
    WeaponPresenter presenter{
        weapon, view, handler, 1, collected, hits, WeaponSurroundings(fight, events, handlers, hooks, clock)};
    int states = 0;
    Subscription heard = events.OnEnergyStateChangedEvent.Subscribe([this](const EnergyStateChangedEvent& event) {
        EXPECT_EQ(event.SlotIndex, 1);
        states++;
    });
    void Play(double seconds, double frame = 1.0 / 60) {
        for (; seconds > frame / 2; seconds -= frame) {
            clock.Frame(frame);
            TaskLoop::Get().Frame(clock.Delta(), clock.UnscaledDelta());
        }
    }
};
}  // namespace

TEST(WeaponPresenter, AFullWeaponFiresInItsRhythmUntilItIsEmpty) {
    for (const double frame : {1.0 / 144, 1.0 / 60, 1.0 / 23}) {
        Cycle cycle;
        cycle.presenter.Init(cycle.ship);
        EXPECT_EQ(cycle.states, 1) << "it charges";
        cycle.presenter.Start();
        cycle.Play(0.45, frame);
        EXPECT_EQ(cycle.view.shots, 0);
        cycle.Play(0.1, frame);
        EXPECT_EQ(cycle.view.shots, 1);
        cycle.collected.Raise(50);  // lost
        cycle.Play(4, frame);
        EXPECT_EQ(cycle.view.shots, 6) << "twice a second for three seconds, at any frame rate";
        EXPECT_FALSE(cycle.weapon.IsActive);
        cycle.collected.Raise(99);
        EXPECT_EQ(cycle.view.shots, 6);
        cycle.collected.Raise(1);
        EXPECT_EQ(cycle.view.shots, 7) << "full: it fires at once";
    }
}

TEST(WeaponPresenter, EachLifeOfTheShipCountsOnce) {
    Cycle cycle;
    cycle.presenter.Init(cycle.ship);
    cycle.presenter.Start();
    cycle.Play(0.3);
    cycle.fight.OnCeaseFire.Raise();
    cycle.Play(2);
    EXPECT_EQ(cycle.view.shots, 0) << "the dead do not shoot";
    for (int life = 0; life < 2; life++) {
        cycle.fight.OnRevive.Raise();
        cycle.Play(0.6);
        EXPECT_TRUE(cycle.weapon.IsActive);
        cycle.states = 0;
        cycle.fight.OnCeaseFire.Raise();
        EXPECT_EQ(cycle.states, 1);
        EXPECT_FALSE(cycle.weapon.IsActive);
    }
    cycle.collected.Raise(10);
    EXPECT_EQ(cycle.weapon.Energy.Get(), 10);

    cycle.view.isGone = true;
    cycle.view.destroyed.Raise();
    cycle.collected.Raise(1000);
    cycle.fight.OnRevive.Raise();
    cycle.Play(1);
    EXPECT_FALSE(cycle.weapon.IsActive);
}

TEST(Weapons, TheNearestInTheConeIsHitAndShotsGoBack) {
    Ground ground;
    ground.Target("near", {4, 0.5f});
    ground.Target("far", {7, 0});
    ground.Target("behind", {-2, 0});
    WeaponValues values = TestWeapon();
    values.ShotsPerInterval = 3;
    BaseWeaponView& view = ground.Mount("WeaponGatling", values);
    view.TryAndFire();
    EXPECT_EQ(ground.InFlight(), 3u);
    ground.Seconds(0.6);
    EXPECT_EQ(ground.damage.Count("near"), 3);
    EXPECT_EQ(ground.damage.hits.size(), 3u);
    EXPECT_EQ(ground.damage.hits[0].damage, 5);
    EXPECT_EQ(ground.InFlight(), 0u);

    view.TryAndFire();
    ground.services.Get<FightEvents>().OnCeaseFire.Raise();
    EXPECT_EQ(ground.InFlight(), 0u) << "they end with the ship";
    view.TryAndFire();
    view.DeactivateFireMode(PerkType::Default);
    view.TryAndFire();
    ground.Seconds(0.6);
    EXPECT_EQ(ground.damage.hits.size(), 3u) << "a mode that is off hits nothing";
    EXPECT_EQ(ground.InFlight(), 0u) << "yet its shots come to an end";
}

TEST(Weapons, PerksOfTheGatlingJoinItsShots) {
    Ground ground;
    Object& target = ground.Target("target", {4, 0});
    ground.Target("beside", {4, 1.6f}).SetLayer(Layers::Find("Resource"));
    BaseWeaponView& view = ground.Mount("WeaponGatling");
    view.ActivateFireMode(Perk(PerkType::ExplosiveBullets));
    view.TryAndFire();
    ground.Seconds(0.4);
    EXPECT_EQ(ground.damage.Count("beside"), 0) << "without a radius nothing explodes";
    PerkData explosive = Perk(PerkType::ExplosiveBullets);
    explosive.PerkStats[PerkStatType::WeaponExplosionRadiusPercentage] = 1.5;
    view.ActivateFireMode(explosive);
    view.TryAndFire();
    ground.Seconds(0.4);
    EXPECT_EQ(ground.damage.Count("beside"), 1);
    view.DeactivateFireMode(PerkType::ExplosiveBullets);

    target.SetPosition({3, 0});
    ground.damage.hits.clear();
    view.ActivateFireMode(Perk(PerkType::RampingDamage));
    for (int i = 0; i < 12; i++) {
        view.TryAndFire();
        ground.Seconds(0.2);
    }
    ASSERT_EQ(ground.damage.Count("target"), 12 + 11) << "from its second hit on it is hit twice";
    EXPECT_NEAR(ground.damage.hits.back().damage, 5 * 1.15, 1e-5);
    ground.Seconds(1.2);
    ground.damage.hits.clear();
    view.TryAndFire();
    ground.Seconds(0.2);
    EXPECT_EQ(ground.damage.hits.size(), 1u) << "after a pause it begins anew";

    view.ActivateFireMode(Perk(PerkType::MoreBarrels));
    view.TryAndFire();
    EXPECT_EQ(ground.InFlight(), 2u);
}

TEST(Weapons, ASlugGoesThroughAll) {
    Ground ground;
    for (const float x : {4.0f, 6.0f, 8.0f}) ground.Target("target", {x, 0});
    BaseWeaponView& view = ground.Mount("WeaponRailgun");
    view.TryAndFire();
    ground.Seconds(0.6);
    EXPECT_EQ(ground.damage.Count("target"), 3);
    EXPECT_EQ(ground.InFlight(), 0u);
}

TEST(Weapons, RocketsStrikeOneAndBurnAll) {
    Ground ground;
    ground.Target("struck", {5, 0});
    ground.Target("near", {5, 1.8f});
    BaseWeaponView& view = ground.Mount("WeaponMissile");
    std::vector<size_t> published;
    Subject<WeaponDamageResults> results;
    const auto heard = results.Subscribe([&](const WeaponDamageResults& all) { published.push_back(all.size()); });
    view.SetOnDamageResult(results);
    view.TryAndFire();
    ground.Seconds(0.7);
    ASSERT_EQ(published, std::vector<size_t>{3});
    EXPECT_EQ(ground.damage.hits[0].name, "struck");
    EXPECT_EQ(ground.damage.hits[0].damage, 5);
    EXPECT_EQ(ground.damage.Count("struck"), 2);
    EXPECT_EQ(ground.damage.hits[1].damage, 2.5);

    int explosions = 0;
    const auto seen = ground.services.Get<IVfxEvents>().ShowExplosionVFX.Subscribe([&](const ShowVfxEvent& event) {
        EXPECT_LT(Distance(event.Position, {5, 0}), 3) << "bombs fall around the place of the hit";
        explosions++;
    });
    view.ActivateFireMode(Perk(PerkType::ClusterBombs));
    view.ActivateFireMode(Perk(PerkType::SuperRocket));
    view.TryAndFire();
    ground.Seconds(0.42);
    EXPECT_EQ(explosions, 0) << "the large rocket is slower";
    ground.Seconds(1);
    EXPECT_EQ(explosions, 4);
}

TEST(Weapons, EveryWeaponHasAView) {
    Ground ground;
    const WeaponViewConfig& config = ground.services.Get<ConfigReference<WeaponViewConfig>>().Value();
    const ItemCatalogue items;
    for (const ItemData& item : items.GetAllItems())
        if (item.Type == "Weapon") EXPECT_NO_THROW(config.GetWeaponTemplate(item.ItemGroupId));
    StatConfigurationAsset ships;
    for (const ShipData& ship : ships.GetAllShipsData())
        if (ship.HasBuiltInWeapon()) EXPECT_NO_THROW(config.GetWeaponTemplate(ship.WeaponId));
    EXPECT_THROW(config.GetWeaponTemplate("Slingshot"), std::out_of_range);
    for (const auto& [id, view] : config.Weapons) EXPECT_TRUE(ground.engine.templates.Exists(view)) << id;
}

TEST(Weapons, EachFamilyHitsWithAndWithoutItsPerksAndEndsWithTheShip) {
    const std::pair<const char*, std::vector<PerkType>> families[]{
        {"WeaponMagmaShotgun", {}},
        {"WeaponCarpetBomber", {}},
        {"WeaponBouncerBall", {}},
        {"WeaponForceField", {}},
        {"WeaponLaser",
         {PerkType::ChainReaction, PerkType::FirstStrike, PerkType::LaserBurst, PerkType::RotatingLaser}},
        {"WeaponFlamethrower",
         {PerkType::SecondaryFlamethrower, PerkType::FireBalls, PerkType::WideSweeps, PerkType::ConcentratedHeat}},
        {"WeaponEnergyBolt",
         {PerkType::DuplicateBlades, PerkType::BiggerBlades, PerkType::VibratingBlades, PerkType::ShootingBlades}}};
    for (const auto& [name, perks] : families) {
        SCOPED_TRACE(name);
        Ground ground;
        Object& planet = ground.engine.world.Root().AddChild();
        planet.SetPosition({9, 0});
        ground.services.Get<GravityService>().RegisterGravity({planet});
        ground.Target("near", {3, 0});
        ground.Target("beside", {3, 1.5f});
        WeaponValues values = TestWeapon();
        values.ShotsPerInterval = 3;
        BaseWeaponView& weapon = ground.Mount(name, values);
        const auto fire = [&] {
            ground.damage.hits.clear();
            ground.weapon->MaximizeEnergy();
            ground.weapon->Activate();
            for (int i = 0; i < 6; i++) weapon.TryAndFire(), ground.Seconds(0.5);
            return ground.damage.Count("near");
        };
        EXPECT_GT(fire(), 0);
        for (const PerkType type : perks) {
            PerkData perk = Perk(type);
            perk.PerkStats[PerkStatType::ActivationChancePercentage] = 100;
            weapon.ActivateFireMode(perk);
        }
        EXPECT_GT(fire(), 0) << "with all perks";
        weapon.TryAndFire();
        ground.Seconds(0.1);
        ground.damage.hits.clear();
        ground.services.Get<FightEvents>().OnCeaseFire.Raise();
        ground.weapon->Deactivate();
        ground.weapon->Stop();
        ground.Seconds(1);
        EXPECT_EQ(ground.InFlight(), 0u);
        EXPECT_TRUE(ground.damage.hits.empty()) << "a lost ship hits nobody";
        weapon.Destroy();
        ground.damage.hits.clear();
        ground.Seconds(3);
        EXPECT_TRUE(ground.damage.hits.empty()) << "a weapon that is gone hits nobody";
    }
}

TEST(Weapons, ChainedLightReachesEachTargetOnce) {
    Ground ground;
    // a ring without gaps: the beams go from one straight to the next, to which their light has jumped already
    for (int i = 0; i < 12; i++) ground.Target("target", Direction(float(i) * 30) * 3).Get<Collider>()->SetRadius(0.9f);
    BaseWeaponView& weapon = ground.Mount("WeaponLaser");
    for (const PerkType type : {PerkType::ChainReaction, PerkType::RotatingLaser}) weapon.ActivateFireMode(Perk(type));
    ground.weapon->MaximizeEnergy();
    ground.weapon->Activate();
    const auto& chain = *weapon.Owner().Find("chain")->Get<LaserFireModeChain>();
    const auto& turning = *weapon.Owner().Find("turning")->Get<LaserFireModeRotating>();
    size_t links = 0;
    for (int i = 0; i < 200; i++) {
        ground.Seconds(0.02);
        for (const LaserTether& beam : turning.GetAllTethers()) {
            std::set<const Object*> reached;
            const auto light = chain.GetChain(beam);
            for (const LaserTether& link : light) reached.insert(link->Target.Get());
            ASSERT_EQ(reached.size(), light.size()) << "at step " << i;
            links += light.size() - 1;
        }
    }
    EXPECT_GT(links, 100u);
}

TEST(VfxController, PlaysAFewOfAKindInAFrameAndForgetsTheRest) {
    Ground ground;
    auto& player =
        ground.engine.templates.Instantiate<VfxController>("Effects", ground.engine.world.Root(), ground.services);
    ShowVfxEvent spark;
    const auto countAfter = [&](int requests) {
        for (int i = 0; i < requests; i++) ground.services.Get<IVfxEvents>().ShowSparkVFX.Raise(spark);
        ground.engine.Frame(0.001);
        return player.particles->Count();
    };
    const size_t one = countAfter(1);
    EXPECT_GT(one, 0u);
    EXPECT_EQ(countAfter(30), 6 * one);
    for (int frame = 0; frame < 10; frame++) countAfter(0);
    EXPECT_EQ(player.particles->Count(), 26 * one);
}
