#pragma once
#include "app/shell/Scenes.h"
#include "engine/platform/Platform.h"
#include "engine/ui/Controls.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/settings/GameSettings.h"
#include "ui/widgets/GenericPopups.h"

class AudioController;
class HapticsService;
class ICommandApplier;
class IEnvironmentService;

class GameSettingsPopupView : public Popup {
public:
    Slider *musicVolume = nullptr, *sfxVolume = nullptr;
    Toggle *music = nullptr, *sfx = nullptr, *haptics = nullptr;
    Button *close0 = nullptr, *close1 = nullptr, *close2 = nullptr;  // camera: close, far, by what is around
    Button *language = nullptr, *support = nullptr, *deleteAccount = nullptr;
    Element *languageRow = nullptr, *linkRow = nullptr, *giftRow = nullptr;
    Label* languageName = nullptr;
    FIELDS(musicVolume, sfxVolume, music, sfx, haptics, close0, close1, close2, language, support, deleteAccount,
           languageRow, linkRow, giftRow, languageName)
    PopupName GetPopupName() const override { return PopupName::GameSettings; }
    void ShowMusicVolume(int volume);
    void ShowSfxVolume(int volume);
    void ShowCameraMode(int mode);
};
class GameSettingsPopupPresenter : public PopupPresenter<GameSettingsPopupView> {
public:
    GameSettingsPopupPresenter(IGameSettingsRepository& settings, PopupService& popups, ICommandApplier& save,
                               IEnvironmentService& environment, GameSceneHelper& scenes, AudioController& audio,
                               Device& device, HapticsService& haptics)
        : _settings(settings),
          _popups(popups),
          _save(save),
          _environment(environment),
          _scenes(scenes),
          _audio(audio),
          _device(device),
          _haptics(haptics) {}
    void Init() override;

private:
    void SetMusic(int volume);
    void SetSfx(int volume);
    void ShowDeleteConfirmationPopup();
    IGameSettingsRepository& _settings;
    PopupService& _popups;
    ICommandApplier& _save;
    IEnvironmentService& _environment;
    GameSceneHelper& _scenes;
    AudioController& _audio;
    Device& _device;
    HapticsService& _haptics;
};
