#pragma once
#include "app/config/ConfigReference.h"
#include "app/pools/Pools.h"
#include "combat/effects/VfxEvents.h"
#include "engine/draw/Particles.h"

class FloatingTexts;
class Scenes;

/// Plays what a fight asks for (IVfxEvents): bursts by their names in look.json, numbers, what follows a ship. Most
/// requests also shake the camera.
class VfxController : public Component {
public:
    Particles* particles = nullptr;
    FloatingTexts* numbers = nullptr;
    int particleSystemCount = 5, particleBufferSize = 25;  // of one kind: played in a frame, and waiting
    float shakePause = 0.2f;  // seconds between two shakes of one kind: a gatling is no earthquake
    std::string attachedEffect = "AttachedEffect", shieldPower = "ShieldPower", icon = "IconVfx";
    FIELDS(particles, numbers, particleSystemCount, particleBufferSize, shakePause, attachedEffect, shieldPower, icon)
    NEEDS(_vfxEvents, _pools, _templates, _scenes, _clock)
    void OnCreated() override;
    void OnLateUpdate() override;

private:
    struct Shake {
        float magnitude = 0, roughness = 0, fadeIn = 0, fadeOut = 0;
        double next = 0;
    };
    struct Burst {
        Vec2 at;
        std::optional<float> towards;
        float scale = 1;
        Colour colour;
    };
    struct Queue {
        const char* effect;
        std::vector<Burst> waiting;
    };
    void PlayBuffered(const char* effect, const Burst& burst);
    void PlayAttached(const char* effect, const ShowVfxEvent& event, float ahead = 0);
    void Hear(Subject<ShowVfxEvent>& stream, std::function<void(const ShowVfxEvent&)> play,
              const char* shake = nullptr);
    void ShakeCamera(const char* kind);
    void ShowNumber(const ShowResourceHarvestVfxEvent& event);
    void Gather(const ShowResourceHarvestVfxEvent& gain);

    IVfxEvents* _vfxEvents = nullptr;
    PoolService* _pools = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
    Clock* _clock = nullptr;
    std::vector<Queue> _queues;
    std::vector<ShowResourceHarvestVfxEvent> _gains;  // of this frame
    std::unordered_map<std::string, Shake> _shakes;
    Subscriptions _subscriptions;
};

/// A burst whose pieces go along with somebody.
class AttachedEffect : public PoolObject {
public:
    void Play(const char* effect, const ShowVfxEvent& event);
    void OnLateUpdate() override;
    void Deactivate() override;

private:
    Ref<Object> _target;
};

/// A shield around a ship. It flickers faster as it runs out.
class ShieldPowerVFXView : public Component {
public:
    float initialDuration = 1;
    std::vector<Vec2> blinkCurve{{0, 0.15f}, {0.5f, 0.5f}, {1, 1}};  // from the progress to a share of that duration
    FIELDS(initialDuration, blinkCurve)
    NEEDS(_clock)
    void Init(const ShowVfxEvent& event);
    void OnUpdate() override;

private:
    Clock* _clock = nullptr;
    VfxContainer _container;
    Ref<Object> _followTarget;
    double _nextBlink = 0;
};

/// What the icons of a fight look like.
struct IconVfxConfig {
    OrderedMap<IconVfxType, std::string> IconSprites;
    OrderedMap<IconVfxViewType, std::string> ViewSprites;  // the mark on the icon; empty: none
    FIELDS(IconSprites, ViewSprites)
};
/// An icon that rises over somebody and fades: a shield gained, broken, better.
class IconVfxAnimationView : public Drawable {
public:
    float upOffset = 50, duration = 1;  // canvas units, seconds
    std::vector<Vec2> flyAnimation{{0, 0}, {1, 1}}, transparencyAnimation{{0, 0}, {0.15f, 1}, {0.7f, 1}, {1, 0}};
    FIELDS(upOffset, duration, flyAnimation, transparencyAnimation, order)
    NEEDS(_clock, _config)
    void Init(const ShowVfxEvent& event);
    void OnUpdate() override;
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
    ConfigReference<IconVfxConfig>* _config = nullptr;
    Picture _icon, _mark;
    int _grade = 0;
    double _startTime = -1;
    Ref<Object> _followTarget;
};

void InstallFightEffects(Container& container);
void RegisterFightEffects();
