#pragma once
#include "combat/fight/FightEvents.h"
#include "combat/ship/Pause.h"
#include "combat/ship/ShipEvents.h"
#include "engine/core/Task.h"
#include "engine/sound/Sound.h"
#include "ui/audio/Audio.h"
#include "ui/audio/Music.h"

/// Dims the music during pauses and when the ship is destroyed. It stops after the fight, so that victory or defeat is
/// heard alone. The menu's music follows a few seconds later.
class FightMusic {
public:
    FightMusic(Sound& sound, PauseEvents& pause, FightEvents& fight, ShipGameEvents& ship)
        : _sound(sound), _pause(pause), _fight(fight), _ship(ship) {}
    void Initialize() {
        _subscriptions += _pause.OnPause.Subscribe([this](bool isPaused) { _sound.DimMusic(isPaused ? 0.5f : 1); });
        _subscriptions += _ship.OnShipDied.Signal().Subscribe([this] { _sound.DimMusic(0.25f, 0.1); });
        _subscriptions += _fight.OnRevive.Subscribe([this] { _sound.DimMusic(1, 0.5); });
        _subscriptions += _fight.OnFinished.Subscribe([this] {
            _sound.StopMusic(0.4);
            _result = _sound.played.Subscribe([this](const std::string& name) {
                if (name == AudioIds::StateWin || name == AudioIds::StateLose) _tasks.Run(ReturnToMenuMusic());
            });
        });
    }

private:
    Task<> ReturnToMenuMusic() {
        co_await RealSeconds(3);
        _sound.DimMusic(1, 0);
        _sound.PlayMusic(SceneMusic::Menu, 1, 2);
    }
    Sound& _sound;
    PauseEvents& _pause;
    FightEvents& _fight;
    ShipGameEvents& _ship;
    Subscriptions _subscriptions;
    Subscription _result;
    Tasks _tasks;
};
