#include "backend/profiles/PlayerProfile.h"
#include "compose/TestGame.h"
#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "modes/battle/Battle.h"
#include "modes/battle/BattleField.h"
#include "modes/battle/LineUp.h"

void InstallBattle(Container&);

namespace {
/// A battle without a match: tests say who fights.
struct Ground {
    Ground() : game(Quiet()) {
        Scenes& scenes = game.engine->scenes;
        game.Until([&] { return scenes.Active()->Name() == SceneNames::CampaignMode; });  // a new player begins there
        const auto install = [](Container& container) {
            container.BindInstance(BattleModes::Raiders.game);
            InstallBattle(container);
        };
        scenes.Define({"GroundMode", install, {"RaidersField"}, {}});
        Tasks tasks;
        tasks.Run(game.engine->project->Get<GameSceneHelper>().ChangeSceneAsync("GroundMode", 0, false));
        game.Until([&] { return scenes.Active()->Name() == "GroundMode"; });
        ended = game.Service<BattleEvents>().OnCombatFinished.Subscribe([this](bool isWon) { won.push_back(isWon); });
        rules.countdown = 0;
    }
    ~Ground() {
        game.engine.reset();
        Files::RemoveFolder(game.folder);
    }
    static EngineOptions Quiet() {
        EngineOptions options;
        options.dataFolder = TestFolder("battle");
        options.isSilent = true;
        return options;
    }
    Battle& Begin(const std::vector<FighterSetup>& yours, const std::vector<FighterSetup>& theirs) {
        won.clear();
        auto& battle = game.Service<Battle>();
        battle.Begin(rules, {yours, {}}, {theirs, {}});
        return battle;
    }
    TestGame game;
    BattleRules rules;
    std::vector<bool> won;
    Subscription ended;
};

FighterSetup Flyer(double health, double damage, Vec2 place = {}, std::vector<ArmSetup> arms = {}) {
    FighterSetup ship;
    ship.id = "Ship1";
    ship.ship.MaxHealth = health, ship.ship.Damage = damage, ship.ship.MinDamage = 0.2;
    ship.place = place, ship.rotation = place.x > 0 ? 180 : 0;
    ship.arms = std::move(arms);
    return ship;
}
ArmSetup Gun(const char* view, double energy = 10) {
    ArmSetup arm{view, {}};
    arm.values.WeaponId = view;
    arm.values.DamageMultiplier = 0.1, arm.values.ExplosionDamageMultiplier = 0.05;
    arm.values.TargetRadius = 9, arm.values.ExplosionRadius = 2;
    arm.values.MaxEnergy = energy, arm.values.ActivationSeconds = 4;
    return arm;
}
}  // namespace

TEST(Battle, DamageFollowsItsRules) {
    Ground ground;
    FighterSetup foe = Flyer(1000, 1, {8, 0});
    foe.ship.Defense = 90;
    foe.damageReduction = 0.2;
    Battle& battle = ground.Begin({Flyer(1000, 100, {-8, 0})}, {foe, foe});
    Fighter& target = *battle.GetTarget(Side::Yours);
    WeaponDamageParameters shot("test");
    shot.SetParams(5, 100, 1, 1, 0.2, 1);
    Object* const hits[]{&target.View().Owner(), &battle.Field().Owner()};
    EXPECT_TRUE(battle.ApplyDamage(shot, hits).empty()) << "nobody is hurt before the combat";
    ground.game.Frames(2);
    const auto results = battle.ApplyDamage(shot, hits);
    ASSERT_EQ(results.size(), 1u) << "the field is nobody";
    EXPECT_DOUBLE_EQ(results[0].EffectiveDamage, 21) << "5 + 0.8 × the fifth of 100 that no defence stops";
    EXPECT_DOUBLE_EQ(target.GetShip().Health, 979);

    target.TakeDamage(5000, false, true);
    EXPECT_EQ(target.GetShip().Health, 0);
    EXPECT_NE(battle.GetTarget(Side::Yours), &target) << "weapons turn to the next one";
    EXPECT_TRUE(battle.ApplyDamage(shot, hits).empty()) << "the dead take nothing";
    EXPECT_FALSE(battle.IsLost(Side::Theirs));
}

TEST(Battle, EndsOnceAndByItsRules) {
    struct Case {
        const char* what;
        double yours, theirs;  // health
        bool winsDraws, isWon;
    };
    Ground ground;
    for (const Case& c : {Case{"theirs are lost", 10, 0, true, true},
                          {"yours are lost", 0, 10, true, false},
                          {"both in one step", 0, 0, true, true},
                          {"both, in a team fight", 0, 0, false, false},
                          {"time is up", 10, 1, true, false}}) {
        ground.rules.winsDraws = c.winsDraws;
        ground.rules.settings.CombatMaxDuration = 0.5;
        Battle& battle = ground.Begin({Flyer(10, 0, {-8, 0})}, {Flyer(10, 0, {8, 0})});
        ground.game.Frames(3);
        for (const auto& [side, health] : {std::pair{Side::Yours, c.yours}, {Side::Theirs, c.theirs}})
            if (health < 10) battle.GetTeam(side)[0]->TakeDamage(10 - health, false, true);
        ground.game.Frames(60);
        EXPECT_EQ(ground.won, std::vector{c.isWon}) << c.what;
    }
}

TEST(Battle, OnlyFoesHurtOneAnotherInACrash) {
    Ground ground;
    Battle& battle = ground.Begin({Flyer(1e6, 10, {-2, 0}), Flyer(1e6, 10, {-2, 2})}, {Flyer(1e6, 1, {10, 12})});
    int crashes = 0;
    const auto heard = ground.game.Service<BattleEvents>().OnContact.Subscribe([&](Vec2) { crashes++; });
    ground.game.Frames(4);
    const Vec2 apart = battle.GetTeam(Side::Yours)[0]->Place() - battle.GetTeam(Side::Yours)[1]->Place();
    EXPECT_GT(apart.Length(), 2.2f) << "wingmates throw each other back, too";
    EXPECT_GT(crashes, 0);
    EXPECT_EQ(battle.GetHealth(Side::Yours).Health, 2e6);
    const Vec2 half = battle.Field().Half();
    for (int i = 0; i < 600; i++) {
        ground.game.Frames(1);
        for (const Side side : {Side::Yours, Side::Theirs})
            for (const auto& fighter : battle.GetTeam(side)) {
                ASSERT_LE(std::abs(fighter->Place().x), half.x) << "walls hold";
                ASSERT_LE(std::abs(fighter->Place().y), half.y);
            }
    }
    EXPECT_GT(battle.GetContacts(), 5);
    EXPECT_LT(battle.GetHealth(Side::Theirs).Health, 1e6);
    const auto& dealt = battle.GetDamageLog();
    EXPECT_DOUBLE_EQ(dealt.Get("Player_Ram"), 1e6 - battle.GetHealth(Side::Theirs).Health);
}

TEST(Battle, AWeaponFiresUntilItIsEmptyAndChargesUntilItIsFull) {
    Ground ground;
    FighterSetup ship = Flyer(1e6, 10, {-8, 0}, {Gun("WeaponGatling")});
    ship.energyPerSecond = 20, ship.energyPerContact = 0;
    Battle& battle = ground.Begin({ship}, {Flyer(1e6, 0, {8, 0})});
    Weapon& gun = battle.GetTeam(Side::Yours)[0]->Arms()[0]->Weapon();
    EXPECT_TRUE(gun.IsEnergyFull());
    ground.game.Frames(6);
    EXPECT_TRUE(gun.IsActive);
    ground.game.Frames(48);
    EXPECT_TRUE(gun.IsActive) << "four seconds of fire, spent four times as fast";
    ground.game.Frames(12);
    EXPECT_FALSE(gun.IsActive);
    ground.game.Frames(18);
    EXPECT_FALSE(gun.IsActive) << "it takes half a second to charge";
    ground.game.Frames(12);
    EXPECT_TRUE(gun.IsActive);
}

TEST(Battle, EveryWeaponHurtsFoesAndNobodyElse) {
    Ground ground;
    const auto& styles = ground.game.Service<ConfigReference<AdventureFightWeaponViewConfig>>()->Weapons;
    ASSERT_EQ(styles.Size(), 13u);
    for (const auto& [view, style] : styles)
        for (const Side side : {Side::Yours, Side::Theirs}) {
            std::vector<FighterSetup> teams[]{{Flyer(1e6, 0, {-5, 0}), Flyer(1e6, 0, {-5, 3})},
                                              {Flyer(1e6, 0, {5, 0})}};
            FighterSetup& armed = teams[size_t(side)][0];
            armed.arms = {Gun(view.c_str(), 5)};
            armed.energyPerSecond = 20;
            armed.ship.Damage = 100, armed.ship.ModeDamageMultiplier = 0;  // its rams are harmless
            ground.rules.settings.CombatMaxDuration = 60;
            Battle& battle = ground.Begin(teams[0], teams[1]);
            for (int i = 0;
                 i < 3000 && battle.GetHealth(Against(side)).Health == battle.GetHealth(Against(side)).MaxHealth; i++)
                ground.game.Frames(1);
            EXPECT_LT(battle.GetHealth(Against(side)).Health, battle.GetHealth(Against(side)).MaxHealth) << view;
            EXPECT_EQ(battle.GetHealth(side).Health, battle.GetHealth(side).MaxHealth) << view;
        }
}

TEST(Battle, AnotherPlayersShipFightsAsHisProfileTellsIt) {
    Ground ground;
    const auto& lineUp = ground.game.Service<LineUp>();
    BattleSettings settings;
    settings.ShipHealthMultiplier = 0.5;
    PvpProfile pilot;
    pilot.userShip = {"Ship3", 12};
    pilot.userStats.stats = {
        {"Health", 400}, {"Damage", 30}, {"CriticalChance", 20}, {"ArenaFightDamageMultiplier", 100}};
    pilot.userEquipment.equipmentSlots = {
        {"Weapon", 0, 3, "Missile1_r3"}, {"Weapon", 1, 0, ""}, {"Attack1", 0, 3, "Attack1Hawk_r3"}};
    const FighterSetup ship = lineUp.GetRival(BattleModes::Arena, settings, pilot).fighters.at(0);
    EXPECT_EQ(ship.id, "Ship3");
    EXPECT_DOUBLE_EQ(ship.ship.MaxHealth, 100) << "the multiplier counts twice";
    EXPECT_DOUBLE_EQ(ship.ship.ModeDamageMultiplier, 2 * settings.DamageRatio);
    ASSERT_EQ(ship.arms.size(), 2u) << "the missile, and what is built in";
    EXPECT_EQ(ship.arms[1].values.WeaponId, "OspreyLaser");

    pilot.userShip = {"ShipOfTomorrow", -5};
    pilot.userStats.stats = {{"Health", NAN}, {"Damage", -1}, {"DodgeChance", 1e300}};
    pilot.userEquipment.equipmentSlots = {{"Weapon", 0, 3, "WeaponOfTomorrow"}, {"Weapon", 1, 1 << 30, "Missile1_r3"}};
    const BattleSide odd = lineUp.GetRival(BattleModes::Arena, settings, pilot);
    EXPECT_EQ(odd.fighters.at(0).arms.size(), 2u);
    ground.game.Service<Battle>().Begin(ground.rules, {{Flyer(1e12, 50, {-8, 0})}, {}}, odd);
    ground.game.Until([&] { return !ground.won.empty(); });
    EXPECT_TRUE(ground.won[0]);
}
