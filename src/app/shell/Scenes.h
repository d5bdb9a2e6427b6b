#pragma once
#include "app/shell/AppState.h"
#include "engine/core/Task.h"

class Clock;
class Container;
class Scenes;
class Scene;

namespace SceneNames {
inline constexpr const char *Entry = "Entry", *Menu = "Menu", *CampaignMode = "CampaignMode",
                            *SurvivalMenu = "SurvivalMenu", *SurvivalMode = "SurvivalMode",
                            *VoidBreakerMenu = "VoidBreakerMenu", *VoidBreakerMode = "VoidBreakerMode",
                            *PilotFightMode = "PilotFightMode", *AlienFightMode = "AlienFightMode",
                            *GroupPveFightMode = "GroupPveFightMode", *ArenaFightMode = "ArenaFightMode",
                            *BossFightMode = "BossFightMode", *GuildsBossFightMode = "GuildsBossFightMode";
}  // namespace SceneNames

/// The one way to change scenes. Requests normally go through the loading screen.
class GameSceneHelper {
public:
    GameSceneHelper(class Scenes& scenes, Clock& clock);

    std::string GetActiveScene() const;
    /// Ends the active scene (never "Entry"), then begins the new one; not before `minLoadTime` has passed.
    Task<> ChangeSceneAsync(std::string sceneName, double minLoadTime, bool keepPreviousScene);
    /// Ends all scenes and begins this one alone.
    void ReloadGame(std::string entrySceneName);
    bool IsAnyMenuScene() const;
    /// Those of the first scene, which stays below all others.
    Container& GameServices() const;

    std::string PreviousSceneName;
    /// With the name of the scene that begins, and of each that has begun.
    Subject<std::string> OnSceneChangeStart, OnSceneChangeFinish;
    /// Around each change: the save is written at the start.
    Subject<> OnSceneChangedAsyncStart, OnSceneChangedAsyncFinish;

private:
    class Scenes& _scenes;
    Clock& _clock;
    Subscription _loaded;
    Tasks _tasks;
};
