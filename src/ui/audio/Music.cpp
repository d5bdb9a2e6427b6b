#include "ui/audio/Music.h"

#include "app/shell/Scenes.h"
#include "engine/sound/Sound.h"
#include "ui/loading/LoadingScreen.h"

void SceneMusic::Initialize() {
    const auto isFight = [](const std::string& scene) { return scene.ends_with("Mode"); };
    _subscriptions += _loading.OnShowScreenAndLoad.Subscribe([this, isFight](const auto& parameters) {
        if (isFight(parameters->SceneName) != (_sound.Music() == Fight)) _sound.StopMusic(0.8);
    });
    _subscriptions += _scenes.OnSceneChangeFinish.Subscribe([this, isFight](const std::string& scene) {
        _sound.DimMusic(1, 0);  // whatever was paused before
        if (isFight(scene))
            _sound.PlayMusic(Fight, 1, 0.3);
        else if (_scenes.IsAnyMenuScene())
            _sound.PlayMusic(Menu, 1, 1.5);
    });
}

void InstallMusic(Container& container) { container.Bind<SceneMusic>(); }
