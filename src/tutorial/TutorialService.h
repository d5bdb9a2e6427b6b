#pragma once
#include "economy/unlocks/Tutorials.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Stream.h"
#include "engine/scene/Object.h"

class Element;
class GameSceneHelper;
class ILoadingScreenEvents;
class Scenes;
class Templates;
class TutorialUIObject;
class UpgradesService;
struct TutorialViewsConfig;
template <class T>
class ConfigReference;

/// Decides what a scene teaches: once when it begins, before its first page opens, and again whenever a lesson ends.
class TutorialService {
public:
    TutorialService(ITutorialRepository& repository, ITutorialTrackerService& tracker, UpgradesService& upgrades,
                    ConfigReference<TutorialViewsConfig>& lessons, GameSceneHelper& sceneChanges,
                    ILoadingScreenEvents& loading, Scenes& scenes, Templates& templates)
        : _repository(repository),
          _tracker(tracker),
          _upgrades(upgrades),
          _lessons(lessons),
          _sceneChanges(sceneChanges),
          _loading(loading),
          _scenes(scenes),
          _templates(templates) {}
    void Initialize();
    void TryShowTutorial();
    /// It never comes again.
    void Finish(TutorialType type);

    void RegisterTutorialObject(const std::string& id, TutorialUIObject& object);
    void UnregisterTutorialObject(const std::string& id) { _objects.Remove(id); }
    /// Null while it is not on the screen.
    Element* FindTarget(const std::string& id) const;

    /// The loading view is gone.
    bool IsSceneSeen() const { return _isSceneSeen; }

private:
    bool IsStartTutorialDue();
    void Teach(TutorialType type);

    ITutorialRepository& _repository;
    ITutorialTrackerService& _tracker;
    UpgradesService& _upgrades;
    ConfigReference<TutorialViewsConfig>& _lessons;
    GameSceneHelper& _sceneChanges;
    ILoadingScreenEvents& _loading;
    Scenes& _scenes;
    Templates& _templates;
    OrderedMap<std::string, Ref<TutorialUIObject>> _objects;
    bool _isSceneSeen = false, _isLeaving = false;
    Subscriptions _subscriptions;
};
