#pragma once
#include "engine/scene/Object.h"

class Container;
class PoolService;
class Templates;
class Tweens;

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
    std::unordered_map<std::string, std::vector<Ref<PoolObject>>> _queues;
    std::vector<Ref<PoolObject>> _taken;
    Subscription _sceneEnds;
};

/// Plays its particles once and goes back.
class ParticleSystemPoolObject : public PoolObject {
public:
    void Activate() override;
    void Deactivate() override;
    void SetStartColor(Colour colour);
};
/// Plays until it is stopped.
class ParticleSystemLoopPoolObject : public PoolObject {
public:
    void Activate() override { Play(); }
    void Deactivate() override { Stop(false); }
    void Play();
    void Stop(bool returnToPool = true);
};
/// A bright line through two points that thins out: tracers, lightning, beams.
class LinePoolObject : public PoolObject {
public:
    float width = 0.1f;
    FIELDS(width)
    void Inject(Tweens& tweens) { _tweens = &tweens; }
    void Play(Vec2 from, Vec2 to, double duration, float size, std::function<void()> onComplete = nullptr);
    /// Stays until it is stopped; call it again when the points move.
    void Hold(Vec2 from, Vec2 to);
    void StopOverTime(double duration, std::function<void()> onComplete = nullptr, bool returnToPool = true);
    void SetColour(Colour colour);
    void Deactivate() override;

private:
    void Draw(float size);
    Tweens* _tweens = nullptr;
    Vec2 _from, _to;
    float _size = 0;
    std::shared_ptr<void> _run;
};
void RegisterPools();
