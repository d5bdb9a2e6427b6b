#include "ui/settings/GameSettings.h"

#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

namespace {
struct GameSettingsWriteCommand : BatchCommand {
    GameSettingsWriteCommand(int music, int sfx) : MusicVolume(music), SfxVolume(sfx) {}
    void Execute(Save& save) override {
        auto& settings = save.Change<GameSettingsSave>();
        settings.MusicVolume = MusicVolume;
        settings.SfxVolume = SfxVolume;
    }
    int MusicVolume, SfxVolume;
};
struct GameCameraSettingsWriteCommand : BatchCommand {
    explicit GameCameraSettingsWriteCommand(int mode) : CameraMode(mode) {}
    void Execute(Save& save) override { save.Change<GameSettingsSave>().CameraMode = CameraMode; }
    int CameraMode;
};
struct GameSettingsClickedButtonWriteCommand : BatchCommand {
    explicit GameSettingsClickedButtonWriteCommand(std::string id) : ButtonId(std::move(id)) {}
    void Execute(Save& save) override { save.Change<GameSettingsSave>().ClickedButtons[ButtonId] = true; }
    std::string ButtonId;
};
}  // namespace

void GameSettingsRepository::SetMusicVolume(int value) { _save.Apply(GameSettingsWriteCommand(value, GetSfxVolume())); }
void GameSettingsRepository::SetSfxVolume(int value) { _save.Apply(GameSettingsWriteCommand(GetMusicVolume(), value)); }
int GameSettingsRepository::GetMusicVolume() const { return _save.Save().Get<GameSettingsSave>().MusicVolume; }
int GameSettingsRepository::GetSfxVolume() const { return _save.Save().Get<GameSettingsSave>().SfxVolume; }
void GameSettingsRepository::SetButtonClicked(const std::string& buttonId) {
    _save.Apply(GameSettingsClickedButtonWriteCommand(buttonId));
}
bool GameSettingsRepository::GetButtonClicked(const std::string& buttonId) const {
    return _save.Save().Get<GameSettingsSave>().ClickedButtons.GetValueOrDefault(buttonId);
}
int GameSettingsRepository::GetCameraMode() const { return _save.Save().Get<GameSettingsSave>().CameraMode; }
void GameSettingsRepository::SetCameraMode(int mode) { _save.Apply(GameCameraSettingsWriteCommand(mode)); }

void InstallGameSettings(Container& container) {
    container.Bind<GameSettingsRepository>().As<IGameSettingsRepository>();
}
