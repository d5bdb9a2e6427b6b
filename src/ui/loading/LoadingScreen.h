#pragma once
#include "engine/core/Stream.h"

struct LoadSceneParameters {
    virtual ~LoadSceneParameters() = default;
    std::string Type;  // "level" shows the planet and the level, "next" only a curtain between two of its levels
    std::string SceneName;
    double MinLoadTime = 0.25;
    bool KeepPreviousScene = false;
};
struct LoadLevelSceneParameters : LoadSceneParameters {
    std::string Planet;
    int Level = 0, MaxReachedLevel = 0, MaxLevel = 0;  // counted from 0
};

/// Every change of scene begins with OnShowScreenAndLoad.
class ILoadingScreenEvents {
public:
    Subject<std::shared_ptr<const LoadSceneParameters>> OnShowScreenAndLoad;
    /// The new scene has begun.
    Subject<> OnSceneFinishedLoading;
    /// The level's view is gone: the run may begin.
    Subject<> OnLoadingAnimationFinished;

    template <class P>
    void Load(P parameters) {
        OnShowScreenAndLoad.Raise(std::make_shared<P>(std::move(parameters)));
    }
    /// Any scene but a level.
    void GoTo(std::string scene) {
        LoadSceneParameters parameters;
        parameters.SceneName = std::move(scene);
        Load(std::move(parameters));
    }
};
