#pragma once
#include "engine/core/Task.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Object.h"

class Label;
class Element;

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

class LoadingScreenView : public Component {
public:
    virtual void Show(const LoadSceneParameters& parameters, std::function<void()> onEnd,
                      ILoadingScreenEvents& events) = 0;
    virtual void Hide(std::function<void()> onEnd) = 0;
    /// Seconds until it hides all that changes.
    virtual double CoverTime() const { return 0.5; }
};

class DefaultLoadingScreenView : public LoadingScreenView {
public:
    Element* group = nullptr;
    double fadeInDuration = 0.2, fadeOutDuration = 0.25;
    FIELDS(group, fadeInDuration, fadeOutDuration)
    NEEDS(_tweens)
    void Show(const LoadSceneParameters& parameters, std::function<void()> onEnd,
              ILoadingScreenEvents& events) override;
    void Hide(std::function<void()> onEnd) override;

private:
    Tweens* _tweens = nullptr;
};

class LevelLoadingScreenView : public LoadingScreenView {
public:
    Element* group = nullptr;
    Label *labelText = nullptr, *levelText = nullptr, *highLevelText = nullptr;
    double fadeInDuration = 0.25, fadeOutDuration = 0.25, textDelay = 0.25;
    FIELDS(group, labelText, levelText, highLevelText, fadeInDuration, fadeOutDuration, textDelay)
    NEEDS(_tweens)
    void Show(const LoadSceneParameters& parameters, std::function<void()> onEnd,
              ILoadingScreenEvents& events) override;
    void Hide(std::function<void()> onEnd) override;

private:
    Task<> Leave(std::function<void()> onEnd);
    Tweens* _tweens = nullptr;
    ILoadingScreenEvents* _events = nullptr;
    Tasks _tasks;
};

/// Closes and opens at once: a run that goes on is no journey.
class CurtainView : public LoadingScreenView {
public:
    Element *group = nullptr, *streaks = nullptr;
    Label* levelText = nullptr;
    double closeTime = 0.12, openTime = 0.2;
    FIELDS(group, streaks, levelText, closeTime, openTime)
    NEEDS(_tweens)
    void Show(const LoadSceneParameters& parameters, std::function<void()> onEnd,
              ILoadingScreenEvents& events) override;
    void Hide(std::function<void()> onEnd) override;
    double CoverTime() const override { return closeTime; }

private:
    Tweens* _tweens = nullptr;
    ILoadingScreenEvents* _events = nullptr;
};

/// One of several pictures, by chance.
class LoadingScreenImageRandomizer : public Component {
public:
    std::vector<std::string> sprites;
    FIELDS(sprites)
    NEEDS(_random)
    void OnCreated() override;

private:
    Random* _random = nullptr;
};

/// Stands in every scene of the game.
class SceneLoadReporter : public Component {
public:
    NEEDS(_events)
    void OnStart() override { _events->OnSceneFinishedLoading.Raise(); }

private:
    ILoadingScreenEvents* _events = nullptr;
};
