#include "app/pools/Pools.h"

#include "engine/draw/Particles.h"
#include "engine/draw/Sprites.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/World.h"

void PoolObject::ReturnToPool() {
    if (Service) Service->ReturnObjectToPool(*this);
}
void PoolObject::ReturnAfter(double seconds) {
    _return = After(seconds).Subscribe([this] { ReturnToPool(); });
}

void PoolService::Initialize() {
    _root = _world.Root().AddChild("Pooling");
    _sceneEnds = _project.Get<Scenes>().unloading.Subscribe([this](Scene*) { ReturnAll(); });
}

PoolObject& PoolService::Make(const std::string& prefab, Container& services) {
    PoolObject& object = _templates.Instantiate<PoolObject>(prefab, *_root, services);
    object.Service = this;
    object.OriginalPrefabID = prefab;
    return object;
}

void PoolService::CreatePool(const std::string& prefab, int initialSize) {
    if (_queues.contains(prefab)) return;
    auto& queue = _queues[prefab];
    // made without services: each take injects those of the scene that asks
    for (int i = 0; i < initialSize; i++) {
        PoolObject& object = Make(prefab, _project);
        object.SetActive(false);
        queue.emplace_back(object);
    }
}

PoolObject* PoolService::Take(const std::string& prefab, Container& services) {
    const auto found = _queues.find(prefab);
    if (found == _queues.end()) {
        Log::Error("[Pooling] No pool exists for prefab: " + prefab);
        return nullptr;
    }
    PoolObject* object = nullptr;
    auto& queue = found->second;
    while (!object && !queue.empty()) {
        object = queue.back().Get();
        queue.pop_back();
    }
    if (object)
        Templates::InjectAll(object->Owner(), services);
    else
        object = &Make(prefab, services);
    object->Activate();
    object->SetActive(true);
    object->IsInPool = false;
    _taken.emplace_back(object);
    return object;
}

void PoolService::ReturnObjectToPool(PoolObject& object) {
    if (object.IsInPool || object.Owner().IsDying()) return;
    object._return.End();
    object.Deactivate();
    object.SetActive(false);
    object.IsInPool = true;
    if (object.Owner().Parent() != _root.Get()) object.Owner().SetParent(*_root);
    const auto taken = std::find(_taken.begin(), _taken.end(), Ref<PoolObject>(object));
    if (taken != _taken.end()) {
        *taken = _taken.back();
        _taken.pop_back();
    }
    _queues[object.OriginalPrefabID].emplace_back(object);
}

void PoolService::ReturnAll() {
    for (const Ref<PoolObject>& object : std::vector(_taken))
        if (object) ReturnObjectToPool(*object);
    _taken.clear();
}

size_t PoolService::Count(const std::string& prefab) const {
    const auto found = _queues.find(prefab);
    return found == _queues.end() ? 0 : found->second.size();
}

void ParticleSystemPoolObject::Activate() {
    double longest = 0;
    for (Emitter* emitter : Owner().GetAll<Emitter>()) {
        emitter->Play();
        longest = std::max(longest, double(emitter->duration + emitter->life.y));
    }
    ReturnAfter(longest);
}
void ParticleSystemPoolObject::Deactivate() {
    for (Emitter* emitter : Owner().GetAll<Emitter>()) emitter->Stop(), emitter->Clear();
}
void ParticleSystemPoolObject::SetStartColor(Colour colour) {
    for (Emitter* emitter : Owner().GetAll<Emitter>()) emitter->tint = colour;
}

void ParticleSystemLoopPoolObject::Play() {
    for (Emitter* emitter : Owner().GetAll<Emitter>()) emitter->Play();
}
void ParticleSystemLoopPoolObject::Stop(bool returnToPool) {
    for (Emitter* emitter : Owner().GetAll<Emitter>()) emitter->Stop();
    if (returnToPool) ReturnToPool();
}

void LinePoolObject::Draw(float size) {
    _size = size;
    auto* beam = Get<Beam>();
    beam->points = {_from, _to};
    beam->width = size;
}
void LinePoolObject::Play(Vec2 from, Vec2 to, double duration, float size, std::function<void()> onComplete) {
    _from = from, _to = to;
    Draw(size);
    auto run = std::make_shared<int>();
    _run = run;
    _tweens
        ->Value(&Owner(), size, 0, duration,
                [this, alive = std::weak_ptr<int>(run)](float width) {
                    if (!alive.expired()) Draw(width);
                })
        .Then([this, alive = std::weak_ptr<int>(run), onComplete] {
            if (alive.expired()) return;
            ReturnToPool();
            if (onComplete) onComplete();
        });
}
void LinePoolObject::Hold(Vec2 from, Vec2 to) {
    _run.reset();
    _from = from, _to = to;
    Draw(width);
}
void LinePoolObject::StopOverTime(double duration, std::function<void()> onComplete, bool returnToPool) {
    auto run = std::make_shared<int>();
    _run = run;
    _tweens
        ->Value(&Owner(), _size, 0, duration,
                [this, alive = std::weak_ptr<int>(run)](float width) {
                    if (!alive.expired()) Draw(width);
                })
        .Then([this, alive = std::weak_ptr<int>(run), onComplete, returnToPool] {
            if (alive.expired()) return;
            if (onComplete) onComplete();
            if (returnToPool) ReturnToPool();
        });
}
void LinePoolObject::SetColour(Colour colour) { Get<Beam>()->tint = colour; }
void LinePoolObject::Deactivate() {
    _run.reset();
    Get<Beam>()->points.clear();
}

void RegisterPools() {
    Templates::Register<ParticleSystemPoolObject>("ParticleSystemPoolObject");
    Templates::Register<ParticleSystemLoopPoolObject>("ParticleSystemLoopPoolObject");
    Templates::Register<LinePoolObject>("LinePoolObject");
}
