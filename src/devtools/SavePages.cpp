#include "app/shell/Scenes.h"
#include "devtools/GameOption.h"
#include "engine/core/Files.h"
#include "engine/platform/Platform.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveGameService.h"
#include "persistence/SaveRoot.h"

namespace {
/// Made from a plain player's road; they lie with the tools, in tools/saves.
ENUM(SaveFiles, TutorialStart, TutorialEquipment, TutorialPilotFight, TutorialVoidBreaker, AllTutorialsFullResources,
     User1EarlyAds, User2MidAds, User3MidNoAds, User4LateNoAds, User5LateNoAds, User6Hotdog)

/// They open this player's account, and belong to this device: no text that goes round holds them.
constexpr std::pair<const char*, std::string SaveRoot::*> Ids[]{
    {"AuthenticationUserID", &SaveRoot::AuthenticationUserID},
    {"CloudUserID", &SaveRoot::CloudUserID},
    {"GameServerID", &SaveRoot::GameServerID},
    {"IosID", &SaveRoot::IosID},
    {"DeviceId", &SaveRoot::DeviceId}};

/// A page that puts another save in the place of this one.
class SavePage : public GameOption {
protected:
    SavePage() : GameOption(Category::Save, {SceneNames::Entry}) {}
    void Initialize(Container& services) override { services.Fill(_save, _states, _scenes); }
    /// The game begins anew with it. Throws for what is no save, and nothing has changed.
    void BeginWith(const std::string& text) {
        Json save = Json::Parse(text);
        if (!save["Version"].IsText()) throw DataError("this is no save");
        const auto& own = _save->Get<SaveRoot>();
        for (const auto& [key, id] : Ids) save.Set(key, own.*id);
        // the copy on the net is older than this one, and knows of no purchase that this one does not
        save.Set("LastCommandID", std::max(own.LastCommandID, uint64_t(save["LastCommandID"].AsInt())) + 1);
        Json purchases = save["IapSave"].IsObject() ? save["IapSave"] : Json::MakeObject();
        purchases.Set("PurchasesCount",
                      std::max<int64_t>(_save->Get<IapSave>().PurchasesCount, purchases["PurchasesCount"].AsInt()));
        save.Set("IapSave", std::move(purchases));
        _save->ForceUpdateFromCloud(save.Dump());
        _states->OnApplicationRestart();
        _scenes->ReloadGame(SceneNames::Entry);
    }
    SaveGameService* _save = nullptr;

private:
    AppStateHandler* _states = nullptr;
    GameSceneHelper* _scenes = nullptr;
};

class SaveOption : public SavePage {
public:
    explicit SaveOption(Device& device) : _device(device) {}
    void Initialize(Container& services) override {
        SavePage::Initialize(services);
        AddAction("CopyToClipboard", [this] { _device.Copy(GetText()); });
        AddLastAction("LoadFromClipboard", [this] { Load(); });
        AddLastAction("ClearSavedIaps", [this] {
            _save->Change<IapSave>([](auto& save) { save.PurchaseSuccess = {}; });
            _device.Copy(GetText());
            Load();
        });
    }

private:
    std::string GetText() const {
        Json save = Json::Parse(_save->Save().ToJson());
        for (const auto& id : Ids) save.Remove(id.first);
        return save.Dump();
    }
    void Load() {
        try {
            BeginWith(_device.Clipboard());
        } catch (const std::exception& error) {
            Refuse("The clipboard holds no save");
        }
    }
    Device& _device;
};

class ChangeSaveFileOption : public SavePage {
public:
    void Initialize(Container& services) override {
        SavePage::Initialize(services);
        AddValue("Select Save File", _saveFile);
        AddLastAction("Replace Save File", [this] { Replace(); });
    }

private:
    void Replace() {
        const std::string file = Format("{0}/../tools/saves/{1}.json", {Assets::Folder(), NameOf(_saveFile)});
        try {
            const auto text = Files::Read(file);
            if (!text) throw FileError("there is no file " + file);
            BeginWith(*text);
            Log::Info("Save file replaced successfully!");
        } catch (const std::exception& error) {
            Log::Error(std::string("Failed to replace save file: ") + error.what());
            Refuse("No valid save file selected.");
        }
    }
    SaveFiles _saveFile = SaveFiles::TutorialStart;
};
}  // namespace

void InstallSavePages(Container& container) {
    container.Bind<SaveOption>().As<GameOption>();
    container.Bind<ChangeSaveFileOption>().As<GameOption>();
}
