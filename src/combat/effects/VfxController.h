#pragma once
#include "app/pools/Pools.h"
#include "combat/effects/VfxEvents.h"
#include "engine/core/Clock.h"
#include "engine/draw/Particles.h"

class FloatingTexts;
class Scenes;

/// Plays what a fight asks for (IVfxEvents): bursts by their names in look.json, numbers, what follows a ship. Most
/// requests also shake the camera.
class VfxController : public Component {
public:
    Particles *particles = nullptr, *blast = nullptr;  // over the ships, and under them
    FloatingTexts* numbers = nullptr;
    int particleSystemCount = 5, particleBufferSize = 25;  // of one kind: played in a frame, and waiting
    float shakePause = 0.2f;  // seconds between two shakes of one kind: a gatling is no earthquake
    std::string attachedEffect = "AttachedEffect", shieldPower = "ShieldPower", icon = "IconVfx";
    FIELDS(particles, blast, numbers, particleSystemCount, particleBufferSize, shakePause, attachedEffect, shieldPower,
           icon)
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
    void HearWeapons(IVfxEvents& on);
    void HearShip(IVfxEvents& on);
    void HearStones(IVfxEvents& on);
    void PlayBuffered(const char* effect, const Burst& burst);
    void PlayAttached(const char* effect, const ShowVfxEvent& event, float ahead = 0);
    void Hear(Subject<ShowVfxEvent>& stream, std::function<void(const ShowVfxEvent&)> play,
              const char* shake = nullptr);
    void ShakeCamera(const char* kind);
    /// The world holds its breath at a great blow.
    void HoldTime(double seconds);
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
    std::optional<TimeBrake> _held;
    double _heldUntil = 0;
    Subscriptions _subscriptions;
};

void InstallFightEffects(Container& container);
void RegisterFightEffects();
