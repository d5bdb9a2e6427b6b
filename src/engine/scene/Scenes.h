#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

class Clock;

struct SceneDefinition {
    std::string name;
    std::function<void(Container&)> install;
    /// Templates whose objects stand in the scene from its start, in this order.
    std::vector<std::string> objects;
    /// Templates read while the scene loads, so that their first instance comes quickly.
    std::vector<std::string> prepare;
};

/// A branch of the tree with services of its own. Both end together.
class Scene {
public:
    const std::string& Name() const { return _name; }
    Object& Root() const { return *_root; }
    Container& Services() const { return *_services; }

private:
    friend class Scenes;
    std::string _name;
    Object* _root = nullptr;
    std::shared_ptr<Container> _services;
};

/// A scene on its way. It waits at 0.9 until somebody allows it to begin.
struct SceneLoad {
    double progress = 0;
    bool isAllowed = false;
    bool isDone = false;
    Scene* scene = nullptr;  // once it is done; null if it failed
};

/// The first scene that loads stays: later ones are its children, and only a restart ends it. A starting scene binds
/// its services, makes its objects (injected, with their created hooks), initialises the services, and then runs the
/// start hooks.
class Scenes {
public:
    Scenes(World& world, Templates& templates, Container& project, Clock& clock);
    ~Scenes();

    void Define(SceneDefinition definition);
    bool IsDefined(std::string_view name) const;
    /// Beside what is loaded. Nothing is built before it is allowed.
    std::shared_ptr<SceneLoad> Load(std::string_view name);
    /// Disposes services and objects, in the next frame's tasks; done when the task is.
    Task<> Unload(std::string name);
    /// Ends all scenes, sets the time scale to 1, and loads this one alone. The project's services stay.
    Task<> Restart(std::string name);
    /// Ends all at once; for the end of the program.
    void EndAll();

    Scene* Find(std::string_view name) const;
    /// Where new objects get their services from: the one loaded last, unless another was chosen.
    Scene* Active() const { return _active; }
    void SetActive(Scene& scene) { _active = &scene; }
    /// Of the active scene, or the project's before there is one.
    Container& Services() const;
    const std::vector<std::unique_ptr<Scene>>& Loaded() const { return _scenes; }

    /// Why the first scene could not begin: there is nothing to go on with.
    std::exception_ptr failure;
    /// The new scene is active and its services are initialised.
    Subject<Scene*> loaded;
    /// Before anything of it ends.
    Subject<Scene*> unloading;

private:
    Task<> Run(std::shared_ptr<SceneLoad> load, std::string name);
    Scene& Begin(const SceneDefinition& definition);
    void End(Scene& scene);

    World& _world;
    Templates& _templates;
    Container& _project;
    Clock& _clock;
    std::vector<SceneDefinition> _definitions;
    std::vector<std::unique_ptr<Scene>> _scenes;
    Scene* _active = nullptr;
    Tasks _tasks;
};
