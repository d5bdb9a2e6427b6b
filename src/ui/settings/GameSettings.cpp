#include "ui/settings/GameSettings.h"

#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

void GameSettingsRepository::SetMusicVolume(int value) {
    _save.Change<GameSettingsSave>([&](auto& save) { save.MusicVolume = value; });
}

void GameSettingsRepository::SetSfxVolume(int value) {
    _save.Change<GameSettingsSave>([&](auto& save) { save.SfxVolume = value; });
}

int GameSettingsRepository::GetMusicVolume() const { return _save.Get<GameSettingsSave>().MusicVolume; }
int GameSettingsRepository::GetSfxVolume() const { return _save.Get<GameSettingsSave>().SfxVolume; }

void GameSettingsRepository::SetButtonClicked(const std::string& buttonId) {
    _save.Change<GameSettingsSave>([&](auto& save) { save.ClickedButtons[buttonId] = true; });
}

bool GameSettingsRepository::GetButtonClicked(const std::string& buttonId) const {
    return _save.Get<GameSettingsSave>().ClickedButtons.GetValueOrDefault(buttonId);
}

int GameSettingsRepository::GetCameraMode() const { return _save.Get<GameSettingsSave>().CameraMode; }

void GameSettingsRepository::SetCameraMode(int mode) {
    _save.ChangeAndSave<GameSettingsSave>([&](auto& save) { save.CameraMode = mode; });
}
void InstallGameSettings(Container& container) { container.Bind<GameSettingsRepository>(); }
