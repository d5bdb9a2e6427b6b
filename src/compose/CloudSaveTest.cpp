#include "backend/identity/Authentication.h"
#include "compose/TestGame.h"
#include "engine/services/SaveDatabase.h"
#include "persistence/cloud/CloudSave.h"
#include "persistence/records/Economy.h"

namespace {
struct Earn : ForceCommand {
    explicit Earn(double a) : amount(a) {}
    void Execute(Save& save) override { save.Change<PlayerWalletSave>().CurrencyAmounts["Amber"] += amount; }
    double amount;
};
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
        Until([this] { return Save() && !Save()->CloudUserID.empty(); });
        WaitForNet();
    }
    const class Save* Save() {
        const auto* save = engine->scenes.Services().TryGet<ICommandApplier>();
        return save ? &save->Save() : nullptr;
    }
    Json Net(const std::string& path) {
        return engine->project->Get<ServiceControl>().Value("saves." + Save()->AuthenticationUserID + "." + path);
    }
    CloudSaveMetadata Meta() {
        const Json meta = Net("meta");
        return meta.IsText() && meta.AsText() != Unreadable ? FromJson<CloudSaveMetadata>(meta.AsText())
                                                            : CloudSaveMetadata{};
    }
    /// Until the net holds all that has happened here.
    void WaitForNet() {
        const uint64_t wanted = Save()->LastCommandID;
        Service<ICommandApplier>().SaveBatch();
        Until([&] { return Meta().LastCommandId >= wanted; });
    }
    void Play(double amber, int commands = 1) {
        while (--commands > 0) Service<ICommandApplier>().Apply(Earn(0));
        Service<ICommandApplier>().Apply(Earn(amber));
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
        busy.Until([&] { return busy.Save()->CloudUserID == busy.Save()->AuthenticationUserID; });
        busy.WaitForNet();
        EXPECT_EQ(Amber(*busy.Save()), 5);
        EXPECT_EQ(busy.Backups(), std::vector<double>{70});
        busy.Play(1);
        EXPECT_EQ(busy.Backups().size(), 1u) << "once is enough";
        const std::string user = busy.Save()->AuthenticationUserID;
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
    Installation game(place.path, "one");
    game.Play(8);
    const std::string user = game.Save()->AuthenticationUserID;
    game.engine.reset();
    ServiceFile(place.path + "/net/saves/" + user + ".json").Change([](Json& node) {
        auto meta = FromJson<CloudSaveMetadata>(node["meta"].AsText());
        meta.ForceUpdate = true;
        node.Set("meta", ToJson(meta));
        Save save = Save::FromJson(node["save"].AsText());
        Earn(100).Execute(save);
        node.Set("save", save.ToJson());
    });
    TestGame next(OptionsOf(place.path, "one"));
    next.Until([&] { return Files::Exists(next.folder + "/incomingSave.gz"); });
    next.engine->project->Get<ServiceControl>().Steer("saves next fail");  // the call that clears the mark
    const auto save = [&] { return next.engine->scenes.Services().TryGet<ICommandApplier>(); };
    const auto meta = [&] { return next.engine->project->Get<ServiceControl>().Value("saves." + user + ".meta"); };
    next.Until([&] { return save() && Amber(save()->Save()) == 108; });
    next.Until([&] { return !FromJson<CloudSaveMetadata>(meta().AsText()).ForceUpdate; });
    next.Frames(60);  // the last restart
    const auto safe = (save()->Apply(Earn(1)), save()->SaveSafely());
    next.Until([&] { return !safe.IsRunning(); });
    EXPECT_TRUE(safe.Result()) << "the game saves again";
    EXPECT_EQ(Amber(save()->Save()), 109);
}
