#pragma once
#include "app/shell/AppState.h"
#include "app/shell/Scenes.h"
#include "persistence/SaveGameService.h"

/// When the save is written without anybody asking: as a change of scene begins, and as the game goes to the
/// background. There nothing may wait for the next look: the system can end the program at any moment.
class SaveGameBatchInitializer : public IPausable {
public:
    static constexpr int Order = 50;  // hears of a pause after those who save something then
    SaveGameBatchInitializer(SaveGameService& save, AppStateHandler& states, GameSceneHelper& scenes)
        : _save(save), _states(states), _scenes(scenes) {}
    void Initialize() {
        _states.RegisterPausable(*this);
        _sceneChange = _scenes.OnSceneChangedAsyncStart.Subscribe([this] { _save.SaveBatch(); });
    }
    void Dispose() {
        _states.UnregisterPausable(*this);
        _sceneChange.End();
    }
    void OnApplicationPause(bool pause) override {
        if (!pause) return;
        _save.SaveBatch();
        _save.WriteNow();
    }

private:
    SaveGameService& _save;
    AppStateHandler& _states;
    GameSceneHelper& _scenes;
    Subscription _sceneChange;
};
