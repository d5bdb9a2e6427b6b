#include "backend/cloud/CloudSave.h"
#include "backend/identity/Authentication.h"
#include "compose/TestGame.h"
#include "engine/services/SaveDatabase.h"
#include "engine/ui/Controls.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveRoot.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

namespace {
auto Earn(double amber) {
    return [=](PlayerWalletSave& wallet) { wallet.CurrencyAmounts["Amber"] += amber; };
}
double Amber(const Save& save) { return save.Get<PlayerWalletSave>().CurrencyAmounts.GetValueOrDefault("Amber"); }

constexpr const char* Unreadable = "?";

/// A folder beside it stands for the net.
EngineOptions OptionsOf(const std::string& place, const std::string& name) {
    EngineOptions options;
    options.dataFolder = place + "/" + name;
    options.language = "English";
    options.seed = uint8_t(name[0]);  // new users get ids of their own
    options.extra["account"] = place + "/net";
    return options;
}

/// One device of a player; several meet on the net.
struct Installation : TestGame {
    Installation(const std::string& place, const std::string& name) : TestGame(OptionsOf(place, name)) {
        // this device's games account is known already, so no dialog asks for it
        ServiceFile(folder + "/device/platform.json").Change([](Json& device) { device.Set("Name", "Wren"); });
        Until([this] { return Save() && !Save()->Get<SaveRoot>().CloudUserID.empty(); });
        WaitForNet();
    }
    const class Save* Save() {
        const auto* save = engine->scenes.Services().TryGet<ICommandApplier>();
        return save ? &save->Save() : nullptr;
    }
    const std::string& User() { return Save()->Get<SaveRoot>().AuthenticationUserID; }
    Json Net(const std::string& path) {
        return engine->project->Get<ServiceControl>().Value("saves." + User() + "." + path);
    }
    CloudSaveMetadata Meta() {
        const Json meta = Net("meta");
        return meta.IsText() && meta.AsText() != Unreadable ? FromJson<CloudSaveMetadata>(meta.AsText())
                                                            : CloudSaveMetadata{};
    }
    /// Until the net holds all that has happened here.
    void WaitForNet() {
        const uint64_t wanted = Save()->Get<SaveRoot>().LastCommandID;
        Service<ICommandApplier>().SaveBatch();
        Until([&] { return Meta().LastCommandId >= wanted; });
    }
    void Play(double amber, int commands = 1) {
        while (--commands > 0) Service<ICommandApplier>().ChangeAndSave<PlayerWalletSave>(Earn(0));
        Service<ICommandApplier>().ChangeAndSave<PlayerWalletSave>(Earn(amber));
        WaitForNet();
    }
    void LinkAccount() {
        const auto link = Service<IAuthenticationService>().LinkWithProvider(ProviderType::AndroidGames);
        Until([&] { return !link.IsRunning(); });
        ASSERT_TRUE(link.Result());
    }
    /// What the backups hold, the oldest first.
    std::vector<double> Backups() {
        std::vector<double> amber;
        const Json backups = Net("backup");
        for (const JsonMember& backup : backups.Members())
            amber.push_back(Amber(Save::FromJson(backup.value["save"].AsText())));
        return amber;
    }
};
struct Place {
    std::string path = TestFolder("cloud");
    ~Place() { Files::RemoveFolder(path); }
    /// Device "one" earns 8 Amber, and the game closes. Tells whose copy lies on the net now.
    std::string PlayAndLeave() const {
        Installation game(path, "one");
        game.Play(8);
        return game.User();
    }
    /// As if somebody had changed a copy on the net.
    void Change(const std::string& user, const std::function<void(CloudSaveMetadata&, Save&)>& change) const {
        ServiceFile(path + "/net/saves/" + user + ".json").Change([&](Json& node) {
            auto meta = FromJson<CloudSaveMetadata>(node["meta"].AsText());
            Save save = Save::FromJson(node["save"].AsText());
            change(meta, save);
            node.Set("meta", ToJson(meta));
            node.Set("save", save.ToJson());
        });
    }
};
}  // namespace

TEST(CloudSave, ProgressFollowsThePlayer) {
    const Place place;
    {
        Installation old(place.path, "old");
        old.LinkAccount();
        old.Play(70, 40);
    }
    Installation fresh(place.path, "new");
    fresh.Play(3);
    fresh.LinkAccount();
    fresh.Until([&] { return fresh.Save() && Amber(*fresh.Save()) == 70; });
    EXPECT_EQ(fresh.Backups(), std::vector<double>{3}) << "what was here before is kept";
    fresh.Play(1);
    EXPECT_EQ(Amber(Save::FromJson(fresh.Net("save").AsText())), 71) << "and the game goes on from there";
}

TEST(CloudSave, AnAccountThatIsLinkedEarlyIsHeard) {
    const Place place;
    {
        Installation old(place.path, "old");
        old.LinkAccount();
        old.Service<ICommandApplier>().Change<IapSave>([](auto& save) { save.PurchasesCount++; });
        old.Play(70);
    }
    {
        Installation fresh(place.path, "new");
        fresh.Play(3, 200);
    }
    // the net is slow, and the player links his account before it is clear what lies there for the one without a name
    TestGame fresh(OptionsOf(place.path, "new"));
    const auto save = [&] { return fresh.engine->scenes.Services().TryGet<ICommandApplier>(); };
    fresh.engine->project->Get<ServiceControl>().Steer("saves slow 2");
    fresh.Until([&] { return save() != nullptr; });
    const auto link = fresh.Service<IAuthenticationService>().LinkWithProvider(ProviderType::AndroidGames);
    fresh.Until([&] { return !link.IsRunning(); });
    EXPECT_TRUE(link.Result());
    fresh.Until([&] { return save() && Amber(save()->Save()) == 70; });
}

TEST(CloudSave, AnAccountIsLinkedThoughItsWindowIsClosedMeanwhile) {
    const Place place;
    EngineOptions options = OptionsOf(place.path, "one");
    options.extra["lessons"] = "done";
    TestGame game(options);
    ServiceFile(game.folder + "/device/platform.json").Change([](Json& device) { device.Set("Name", "Wren"); });
    game.Until([&] { return game.engine->scenes.Find("Menu") != nullptr; });
    game.Until([&] { return !game.Service<IAuthenticationService>().IsProcessing(); });
    auto& identity = game.engine->project->Get<ServiceControl>();
    auto& popups = game.Service<PopupService>();
    const auto signInAndClose = [&] {
        Popup& window = popups.Show(PopupName::EnablePlatformCloudSave);
        game.Frames(2);
        window.Owner().Find("signIn")->Get<Button>()->clicked.Raise();
        popups.Hide(window);
        game.Frames(30);
    };
    identity.Steer("identity slow 1");
    identity.Steer("identity next refuse");
    signInAndClose();
    const Object& again = popups.Show(PopupName::EnablePlatformCloudSave).Owner();
    game.Frames(2);
    EXPECT_FALSE(again.Find("signIn")->IsActiveSelf());
    game.Until([&] { return again.Find("signIn")->IsActiveSelf(); });
    popups.Hide(PopupName::EnablePlatformCloudSave);
    signInAndClose();
    game.Until([&] { return game.Service<IAuthenticationService>().HasLinkedProviders(); });
}

TEST(CloudSave, NothingIsReplacedWithoutABackup) {
    const Place place;
    {
        Installation old(place.path, "old");
        old.LinkAccount();
        old.Play(70);
    }
    {
        Installation busy(place.path, "new");
        busy.Play(5, 200);
        busy.LinkAccount();  // more has happened here, so this save stays
        busy.Until([&] { return busy.Save()->Get<SaveRoot>().CloudUserID == busy.User(); });
        busy.WaitForNet();
        EXPECT_EQ(Amber(*busy.Save()), 5);
        EXPECT_EQ(busy.Backups(), std::vector<double>{70});
        busy.Play(1);
        EXPECT_EQ(busy.Backups().size(), 1u) << "once is enough";
        const std::string user = busy.User();
        ASSERT_FALSE(user.empty());
        busy.engine.reset();
        ServiceFile(place.path + "/net/saves/" + user + ".json").Change([](Json& node) {
            node.Set("meta", Unreadable);
        });
    }
    Installation again(place.path, "new");  // nobody can tell what that copy is
    EXPECT_EQ(again.Backups(), (std::vector<double>{70, 6}));
}

TEST(CloudSave, AForcedCopyTakesOverThoughItsMarkStays) {
    const Place place;
    const std::string user = place.PlayAndLeave();
    place.Change(user, [](CloudSaveMetadata& meta, Save& save) {
        meta.ForceUpdate = true;
        Earn(100)(save.Change<PlayerWalletSave>());
    });
    TestGame next(OptionsOf(place.path, "one"));
    next.Until([&] { return Files::Exists(next.folder + "/incomingSave.gz"); });
    next.engine->project->Get<ServiceControl>().Steer("saves next fail");  // the call that clears the mark
    const auto save = [&] { return next.engine->scenes.Services().TryGet<ICommandApplier>(); };
    const auto meta = [&] { return next.engine->project->Get<ServiceControl>().Value("saves." + user + ".meta"); };
    next.Until([&] { return save() && Amber(save()->Save()) == 108; });
    next.Until([&] { return !FromJson<CloudSaveMetadata>(meta().AsText()).ForceUpdate; });
    next.Frames(60);  // the last restart
    const auto safe = (save()->ChangeAndSave<PlayerWalletSave>(Earn(1)), save()->SaveSafely());
    next.Until([&] { return !safe.IsRunning(); });
    EXPECT_TRUE(safe.Result()) << "the game saves again";
    EXPECT_EQ(Amber(save()->Save()), 109);
}

TEST(CloudSave, MorePurchasesWin) {
    const Place place;
    std::string user;
    {
        Installation game(place.path, "one");
        game.Service<ICommandApplier>().ChangeAndSave<IapSave>([](auto& save) { save.PurchasesCount++; });
        game.Play(8);
        user = game.User();
    }
    place.Change(user, [](CloudSaveMetadata& meta, Save& save) {
        meta.Purchases = 0;
        meta.LastCommandId = 9999;
        Earn(500)(save.Change<PlayerWalletSave>());
    });
    TestGame next(OptionsOf(place.path, "one"));
    const auto net = [&](const char* what) {
        return next.engine->project->Get<ServiceControl>().Value("saves." + user + "." + what);
    };
    next.Until([&] { return Amber(Save::FromJson(net("save").AsText())) == 8; });
    ASSERT_EQ(net("backup").Members().size(), 1u);
    EXPECT_EQ(Amber(Save::FromJson(net("backup").Members()[0].value["save"].AsText())), 508);
}

TEST(CloudSave, WhatIsBoughtWhileACopyIsOnItsWayIsKept) {
    const Place place;
    const std::string user = place.PlayAndLeave();
    place.Change(user, [](CloudSaveMetadata& meta, Save& save) {
        meta.LastCommandId = 9999;
        Earn(500)(save.Change<PlayerWalletSave>());
    });
    LogRecord log;
    TestGame next(OptionsOf(place.path, "one"));
    next.engine->project->Get<ServiceControl>().Steer("saves slow 1");
    next.Until([&] { return log.Contains("Found commandId conflict"); });
    next.Service<ICommandApplier>().Change<IapSave>([](auto& save) { save.PurchasesCount++; });
    next.Until([&] { return log.Contains("Found IsSpender conflict"); });
    EXPECT_EQ(Amber(next.Service<ICommandApplier>().Save()), 8);
}

TEST(CloudSave, ACopyThatIsOlderThanItsMetadataTellIsNotTaken) {
    const Place place;
    const std::string user = place.PlayAndLeave();
    place.Change(user, [](CloudSaveMetadata& meta, Save& save) {
        meta.LastCommandId = 9999;
        save.Change<SaveRoot>().LastCommandID = 1;
        Earn(500)(save.Change<PlayerWalletSave>());
    });
    Installation next(place.path, "one");
    next.Play(1);
    next.Until([&] { return Amber(Save::FromJson(next.Net("save").AsText())) == 9; });  // the mirror goes on
    EXPECT_EQ(Amber(*next.Save()), 9);
}

TEST(CloudSave, ACopyThatCannotBeReadIsPutAsideAndTheMirrorGoesOn) {
    const Place place;
    const std::string user = place.PlayAndLeave();
    place.Change(user, [](CloudSaveMetadata& meta, Save&) { meta.LastCommandId = 9999; });
    ServiceFile(place.path + "/net/saves/" + user + ".json").Change([](Json& node) { node.Set("save", Unreadable); });
    Installation next(place.path, "one");
    next.Play(1);
    next.Until([&] { return next.Net("save").AsText() != Unreadable; });
    EXPECT_EQ(Amber(Save::FromJson(next.Net("save").AsText())), 9);
    const Json backups = next.Net("backup");
    EXPECT_TRUE(std::ranges::any_of(backups.Members(), [](const JsonMember& backup) {
        return backup.value["save"].AsText() == Unreadable;
    })) << "somebody may still mend it";
}

TEST(CloudSave, ANewerCopyAsksForAnUpdateAndStays) {
    const Place place;
    const std::string user = place.PlayAndLeave();
    place.Change(user, [](CloudSaveMetadata& meta, Save&) { meta.Version = "9.0.0"; });
    TestGame next(OptionsOf(place.path, "one"));
    next.Until([&] { return next.Service<PopupService>().IsShowing(PopupName::NewVersionAvailable); });
    EXPECT_EQ(next.Service<PopupService>().Top()->Owner().GetAll<Button>().size(), 1u) << "nothing closes it";
    EXPECT_EQ(next.engine->clock.TimeScale(), 0) << "the run below waits";
    next.Service<ICommandApplier>().ChangeAndSave<PlayerWalletSave>(Earn(1));
    next.Frames(300);
    const Json save = next.engine->project->Get<ServiceControl>().Value("saves." + user + ".save");
    EXPECT_EQ(Amber(Save::FromJson(save.AsText())), 8) << "an older game never writes over it";
}

TEST(CloudSave, RestsAfterAFailedReadUntilTheNextStart) {
    const Place place;
    const auto amber = [](TestGame& game) {
        const Json users = game.engine->project->Get<ServiceControl>().Value(
            "saves." + game.Service<ICommandApplier>().Get<SaveRoot>().AuthenticationUserID + ".save");
        return Amber(Save::FromJson(users.AsText()));
    };
    {
        Installation game(place.path, "one");
        game.Play(8);
        game.engine->project->Get<ServiceControl>().Steer("saves next fail");  // holds on
    }
    {
        TestGame deaf(OptionsOf(place.path, "one"));
        deaf.Frames(300);
        deaf.Service<ICommandApplier>().ChangeAndSave<PlayerWalletSave>(Earn(1));
        deaf.Frames(300);
        EXPECT_EQ(amber(deaf), 8);
    }
    Installation again(place.path, "one");
    EXPECT_EQ(amber(again), 9) << "nothing was lost meanwhile";
}
