#pragma once
#include <deque>

#include "engine/motion/Tweens.h"

class Container;
class PoolService;
class Templates;
class Beam;
class Label;

/// Short-lived things of the world: shots, sparks, numbers. Their templates' first component derives from this.
class PoolObject : public Component {
public:
    std::string OriginalPrefabID;
    bool IsInPool = true;
    PoolService* Service = nullptr;
    /// When it is handed out, before it becomes active; and when it comes back.
    virtual void Activate() {}
    virtual void Deactivate() {}
    void ReturnToPool();
    /// After so many seconds of game time, unless it went back earlier.
    void ReturnAfter(double seconds);

private:
    friend class PoolService;
    Subscription _return;
};

/// One queue of resting instances for each template. Pools outlive scenes; services are injected anew at each take.
class PoolService {
public:
    PoolService(World& world, Templates& templates, Container& project)
        : _world(world), _templates(templates), _project(project) {}
    void Initialize();
    /// Once for each template; later calls change nothing.
    void CreatePool(const std::string& prefab, int initialSize);
    /// Null, with a line in the log, for a template without a pool.
    template <class T>
    T* GetObjectFromPool(const std::string& prefab, Container& services) {
        PoolObject* object = Take(prefab, services);
        if (!object) return nullptr;
        if (T* typed = dynamic_cast<T*>(object)) return typed;
        ReturnObjectToPool(*object);
        throw std::logic_error("the pool of " + prefab + " holds another type");
    }
    /// Twice, or for one that its scene destroyed: nothing.
    void ReturnObjectToPool(PoolObject& object);
    /// All that are handed out: a scene that ends gives them back.
    void ReturnAll();
    size_t Count(const std::string& prefab) const;

private:
    PoolObject& Make(const std::string& prefab, Container& services);
    PoolObject* Take(const std::string& prefab, Container& services);
    World& _world;
    Templates& _templates;
    Container& _project;
    Ref<Object> _root;
    std::unordered_map<std::string, std::deque<Ref<PoolObject>>> _queues;
    std::vector<Ref<PoolObject>> _taken;
    Subscription _sceneEnds;
};

/// Plays its particles once and goes back.
class ParticleSystemPoolObject : public PoolObject {
public:
    void Activate() override;
    void Deactivate() override;
};
/// Plays until it is stopped.
class ParticleSystemLoopPoolObject : public PoolObject {
public:
    void Activate() override { Play(); }
    void Deactivate() override { Stop(false); }
    void Play();
    void Stop(bool returnToPool = true);
};
/// Plays one of its animations and goes back.
class AnimatorPoolObject : public PoolObject {
public:
    void PlayAnimation(const std::string& animation);
};
/// The same with a word or a number on it.
class AnimatorWithTextPoolObject : public AnimatorPoolObject {
public:
    Label* text = nullptr;
    FIELDS(text)
    void PlayAnimation(const std::string& animation, std::string_view shown);
};

/// A line of light through points: tracers, lightning, beams. It can hang on objects and follow them. What was changed
/// of its width and colour is forgotten when it goes back.
class TransformLineRendererPoolObject : public PoolObject {
public:
    NEEDS(_tweens)
    /// Thins out from `size` to nothing, goes back, and then tells.
    void Play(std::vector<Vec2> positions, double duration, float size, std::function<void()> onComplete = nullptr);
    /// Stays until it is stopped.
    void PlayContinous(std::vector<Ref<Object>> points);
    void PlayContinous(std::vector<Vec2> positions);
    /// From this colour back to its own.
    void PlayColor(Colour startColor, double duration);
    /// Thins out and tells, before it goes back.
    void StopOverTime(double duration, std::function<void()> onComplete = nullptr, bool returnToPool = true);
    void StopImmediately(bool returnToPool = true);

    void OnCreated() override;
    void OnLateUpdate() override;
    void Deactivate() override;

private:
    void Follow(std::vector<Ref<Object>> points, std::vector<Vec2> positions, float size);
    Tweens* _tweens = nullptr;
    Beam* _beam = nullptr;
    std::vector<Ref<Object>> _points;
    float _initialSize = 0;
    Colour _initialColour;
    Tween _width, _colour;
};
void RegisterPools();
