#include "ui/settings/GameSettings.h"

#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

namespace {
class GameSettingsRepository : public IGameSettingsRepository {
public:
    explicit GameSettingsRepository(ICommandApplier& save) : _save(save) {}
    void SetMusicVolume(int value) override;
    void SetSfxVolume(int value) override;
    int GetMusicVolume() const override;
    int GetSfxVolume() const override;
    void SetButtonClicked(const std::string& buttonId) override;
    bool GetButtonClicked(const std::string& buttonId) const override;
    int GetCameraMode() const override;
    void SetCameraMode(int mode) override;

private:
    ICommandApplier& _save;
};

void GameSettingsRepository::SetMusicVolume(int value) {
    _save.ChangeAndSave<GameSettingsSave>([&](auto& save) { save.MusicVolume = value; });
}

void GameSettingsRepository::SetSfxVolume(int value) {
    _save.ChangeAndSave<GameSettingsSave>([&](auto& save) { save.SfxVolume = value; });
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
}  // namespace

void InstallGameSettings(Container& container) {
    container.Bind<GameSettingsRepository>().As<IGameSettingsRepository>();
}
