#pragma once
#include "engine/core/Stream.h"

class Sound;
class GameSceneHelper;
class ILoadingScreenEvents;

/// The menu has its music and each fight its own, which plays on from level to level.
class SceneMusic {
public:
    static constexpr const char *Menu = "MusicMenu", *Fight = "MusicFight", *Boss = "MusicBoss";
    SceneMusic(Sound& sound, GameSceneHelper& scenes, ILoadingScreenEvents& loading)
        : _sound(sound), _scenes(scenes), _loading(loading) {}
    void Initialize();

private:
    Sound& _sound;
    GameSceneHelper& _scenes;
    ILoadingScreenEvents& _loading;
    Subscriptions _subscriptions;
};
