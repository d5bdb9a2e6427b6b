#pragma once
#include "app/shell/Scenes.h"
#include "engine/platform/Platform.h"
#include "engine/ui/Controls.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"
#include "ui/settings/GameSettings.h"
#include "ui/widgets/GenericPopups.h"

class AccountDeletion;
class AnalyticsEventsSender;
class AudioController;
class HapticsService;
class IAuthenticationEvents;
class IAuthenticationService;
class IEnvironmentService;
class IPlayerWalletEvents;
class IVisualEffectsEvents;
class LocalizationService;

class GameSettingsPopupView : public Popup {
public:
    Slider *musicVolume = nullptr, *sfxVolume = nullptr;
    Toggle *music = nullptr, *sfx = nullptr, *haptics = nullptr;
    Button *close0 = nullptr, *close1 = nullptr, *close2 = nullptr;  // camera: close, far, by what is around
    Button *language = nullptr, *support = nullptr, *deleteAccount = nullptr;
    Element* languageRow = nullptr;
    Label* languageName = nullptr;
    FIELDS(musicVolume, sfxVolume, music, sfx, haptics, close0, close1, close2, language, support, deleteAccount,
           languageRow, languageName)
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
class OpenGameSettingsButton : public Component {
public:
    NEEDS(_popups)
    void OnCreated() override;

private:
    PopupService* _popups = nullptr;
    Subscription _click;
};

/// English first, then the others as configured.
class LanguageSelectPopupView : public Popup {
public:
    Element* languages = nullptr;
    FIELDS(languages)
    NEEDS(_popups, _localization, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::LanguageSelect; }
    void Show() override;
    using Popup::Show;

private:
    void Choose(const std::string& code);
    PopupService* _popups = nullptr;
    LocalizationService* _localization = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};

/// Invites to the players' community; the first visit pays ten gems.
class DiscordPromptPopupView : public Popup {
public:
    std::string buttonId = "Community";
    Element* gems = nullptr;
    Button *join = nullptr, *later = nullptr;
    FIELDS(buttonId, gems, join, later)
    NEEDS(_popups, _wallet, _effects, _settings, _events, _device)
    PopupName GetPopupName() const override { return PopupName::DiscordPrompt; }
    void Show() override;
    using Popup::Show;

private:
    PopupService* _popups = nullptr;
    IPlayerWalletEvents* _wallet = nullptr;
    IVisualEffectsEvents* _effects = nullptr;
    IGameSettingsRepository* _settings = nullptr;
    AnalyticsEventsSender* _events = nullptr;
    Device* _device = nullptr;
};
/// A page of the game on the net; its first visit pays ten gems.
class SocialLinkButton : public Component {
public:
    std::string link;  // empty: the players' community
    std::string buttonId;
    Maybe<Element> gems;
    FIELDS(link, buttonId, gems)
    NEEDS(_wallet, _effects, _settings, _device)
    void OnCreated() override;

private:
    IPlayerWalletEvents* _wallet = nullptr;
    IVisualEffectsEvents* _effects = nullptr;
    IGameSettingsRepository* _settings = nullptr;
    Device* _device = nullptr;
    Subscription _click;
};

/// The player's public id, with a button that copies it.
class UserIdView : public Component {
public:
    Label* id = nullptr;
    Button* copy = nullptr;
    FIELDS(id, copy)
    NEEDS(_save, _events, _device)
    void OnStart() override;

private:
    ICommandApplier* _save = nullptr;
    IAuthenticationEvents* _events = nullptr;
    Device* _device = nullptr;
    Subscriptions _subscriptions;
};
class SettingsVersionView : public Component {
public:
    void OnEnabled() override;
};
/// Whether an account is linked with the cloud save.
class CloudSaveStatusView : public Component {
public:
    Image* tick = nullptr;
    Label* status = nullptr;
    FIELDS(tick, status)
    NEEDS(_service, _events)
    void OnStart() override;

private:
    IAuthenticationService* _service = nullptr;
    IAuthenticationEvents* _events = nullptr;
    Subscription _changed;
};
/// Leads to the system's own settings of reminders. Asks for the permission where it is missing.
class NotificationsButtonView : public Component {
public:
    NEEDS(_popups)
    void OnStart() override;

private:
    PopupService* _popups = nullptr;
    Subscription _click;
};
void RegisterSettingsViews();
