#pragma once
#include "combat/run/RunState.h"
#include "combat/ship/Pause.h"
#include "engine/core/Task.h"
#include "engine/sound/Sound.h"
#include "ui/audio/Music.h"

/// Music steps back behind a pause, and leaves the end of a run to its own sound.
class FightMusic {
public:
    FightMusic(Sound& sound, IPauseEvents& pause, ILevelProgressionEvents& run)
        : _sound(sound), _pause(pause), _run(run) {}
    void Initialize() {
        _subscriptions += _pause.OnPause.Subscribe([this](bool isPaused) { _sound.DimMusic(isPaused ? 0.5f : 1); });
        _subscriptions += _run.OnMatchFinished.Subscribe([this] { _tasks.Run(GoToRest()); });
    }

private:
    Task<> GoToRest() {
        _sound.StopMusic(0.4);
        co_await RealSeconds(3);
        _sound.PlayMusic(SceneMusic::Menu, 1, 2);
    }
    Sound& _sound;
    IPauseEvents& _pause;
    ILevelProgressionEvents& _run;
    Subscriptions _subscriptions;
    Tasks _tasks;
};
