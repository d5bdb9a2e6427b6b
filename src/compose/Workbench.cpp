#include "compose/Workbench.h"

#include "app/AppInfo.h"
#include "backend/connection/Environment.h"
#include "compose/Game.h"
#include "devtools/Cheats.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/play/Program.h"
#include "engine/services/LocalServices.h"
#include "persistence/records/Shell.h"
#include "persistence/SaveFile.h"
#include "prompts/MigrationNotification.h"

namespace {
/// The plain JSON text of a save that somebody wrote by hand.
Json ReadSave(const std::string& file) {
    const auto text = Files::Read(file);
    if (!text) throw FileError("there is no save " + file);
    try {
        return Json::Parse(*text);
    } catch (const std::exception& error) {
        throw DataError(file + ": " + error.what());
    }
}

/// As after some weeks: no lesson comes any more, and the game begins in the menu.
void FinishLessons(Json& save) {
    TutorialSave done;
    for (const TutorialType type : ValuesOf<TutorialType>()) {
        done.TutorialCompleted[std::string(NameOf(type))] = true;
        done.TutorialStep[std::string(NameOf(type))] = 99;
    }
    save.Set("TutorialSave", Json::Parse(ToJson(done)));
    MigrationNotificationSave thanks;  // for those who knew an older game
    thanks.MigrationPopupStatuses[MigrationNotificationService::MigrationId] =
        int(MigrationNotificationStatus::Claimed);
    save.Set("MigrationNotificationSave", Json::Parse(ToJson(thanks)));
}

/// What the options ask for takes the place of the save in the data folder.
void PrepareSave(const EngineOptions& options) {
    SaveFile file(options.dataFolder);
    const std::string* given = options.extra.Find("save");
    const std::string lessons = options.extra.Get("lessons", "begin");
    if (lessons != "begin" && lessons != "done") throw std::invalid_argument("--lessons begin, or --lessons done");
    const bool areDone = lessons == "done" && (given || !file.Read([](const std::string&, bool) {}));
    if (!given && !areDone) return;
    Json save = given ? ReadSave(*given) : Json::MakeObject({{"Version", AppInfo::Version}});
    if (areDone) FinishLessons(save);
    file.Write(save.Dump());
}
}  // namespace

void SetUpWorkbench(Engine& engine) {
    // what is won by cheating would stand on real boards
    if (EnvironmentConfig::Get().Env == EnvironmentName::Prod)
        throw std::runtime_error("it never plays against the players' own server (EnvironmentConfig.json)");
    PrepareSave(engine.options);
    SetUpGame(engine, InstallCheats);
    OfferServices(engine);
    OfferProbes(engine);
}

Program WorkbenchProgram() {
    Program program = GameProgram();
    program.title += "'s workbench";
    program.setUp = SetUpWorkbench;
    program.elsewhere.clear();
    program.moreOptions = {{"save", "begin with this save, plain JSON text"},
                           {"lessons", "done: a new save, or the given one, begins without them"},
                           {"account", "folder that stands for the net; several installations may share it"},
                           {"notice", "as if this reminder had opened the game"}};
    return program;
}
