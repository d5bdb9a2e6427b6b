#pragma once
#include "engine/scene/Object.h"

/// All objects there are. Scenes are branches of its one tree.
class World {
public:
    World();
    ~World();
    World(const World&) = delete;

    Object& Root() { return *_root; }

    // ---- the frame, in this order
    void StartNew();
    void FixedUpdate();
    void Update();
    void LateUpdate();
    /// Destroyed hooks, then memory.
    void FreeDestroyed();
    /// Ends everything at once; for the end of the program, while all that objects use still stands.
    void Clear();

    /// Watched objects that code has moved, turned, scaled or put on another layer since somebody emptied this list.
    std::vector<Ref<Object>>& Moved() { return _moved; }
    size_t ObjectCount() const { return _objectCount; }

private:
    friend class Object;
    friend class Component;
    using List = std::vector<Component*>;
    void Activate(Component& component);
    void Deactivate(Component& component);
    static void Compact(List& list);
    static void Drop(List& list, Component& component);
    template <class Hook>
    void Run(List& list, Hook hook, const char* name);

    Object* _root = nullptr;
    List _new, _update, _lateUpdate, _fixedUpdate;
    std::vector<Object*> _dying;
    std::vector<Ref<Object>> _moved;
    size_t _objectCount = 0;
    int _running = 0;
};
