#include "compose/Game.h"

#include "app/AppInfo.h"
#include "app/shell/Scenes.h"
#include "compose/Bindings.h"
#include "engine/core/Files.h"
#include "engine/play/Program.h"
#include "engine/services/LocalServices.h"
#include "persistence/SaveFile.h"
#include "ui/texts/Localization.h"

namespace {
/// The game goes on from this save: its plain JSON text takes the place of the one in the data folder.
void BeginWith(const std::string& saveFile, const std::string& dataFolder) {
    const auto text = Files::Read(saveFile);
    if (!text) throw FileError("there is no save " + saveFile);
    try {
        Json::Parse(*text);
    } catch (const std::exception& error) {
        throw DataError(saveFile + ": " + error.what());
    }
    SaveFile(dataFolder).Write(*text);
}
}  // namespace

void SetUpGame(Engine& engine) {
    RegisterGame();
    if (const std::string* save = engine.options.extra.Find("save")) BeginWith(*save, engine.dataFolder.path);
    VendrelLocalization::SelectLocale(VendrelLocalization::AvailableLocales().front().Code);
    InstallLocalServices(*engine.project, engine);
    InstallProject(*engine.project);
    DefineScenes(engine.scenes);
    engine.project->Start();
    OfferServices(engine);
    OfferProbes(engine);
    engine.scenes.Load(SceneNames::Entry)->isAllowed = true;
}

Program GameProgram() {
    Program program;
    program.title = AppInfo::Product;
    program.version = AppInfo::Version;
    program.setUp = SetUpGame;
    program.moreOptions = {{"save", "begin with this save, plain JSON text"},
                           {"account", "folder that stands for the net; several installations may share it"},
                           {"notice", "as if this reminder had opened the game"}};
    return program;
}
