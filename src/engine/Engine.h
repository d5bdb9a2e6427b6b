#pragma once
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Random.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tweens.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Platform.h"
#include "engine/play/Probes.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Ui.h"

struct EngineOptions {
    /// Everything that stays: saves, preferences, the local services' state.
    std::string dataFolder;
    uint64_t seed = 1;
    int64_t utcMilliseconds = Clock::DeviceNow();
    /// Played by a script: services answer within frames, dialogs are tapped like any window.
    bool isPlaytest = false;
    bool isSilent = false;
    /// The system's language, "German"; empty: as the machine says.
    std::string language;
    /// Options that the game itself reads, by name.
    OrderedMap<std::string, std::string> extra;
};

/// What the operating system does to the whole game. A window that hides or closes reports lost focus and pause first.
struct AppState {
    Subject<bool> focus;
    Subject<bool> pause;
    Subject<> quit;
    bool hasFocus = true, isPaused = false;
};

/// The ground: one frame, its clocks, the world and its scenes. Everything in it is bound in the project's container.
class Engine {
public:
    explicit Engine(EngineOptions options);
    ~Engine();

    /// One frame of this real length: fixed steps, tasks and ticks, updates, late ticks, and the end of what was
    /// destroyed. Drawing follows it.
    void Frame(double seconds);

    /// Everything in front of the camera, below the interface.
    void DrawWorld(Painter& painter, Vec2 screen);

    void SetFocus(bool focus);
    void SetPaused(bool paused);
    /// Focus goes, the pause is told, and then that it ends.
    void Quit();

    EngineOptions options;
    DataFolder dataFolder;
    Clock clock;
    Random random;
    Probes probes;
    AppState app;
    World world;
    Physics physics;
    Templates templates;
    Ui ui;
    Tweens tweens;
    Animators animators;
    Sound sound;
    Preferences preferences;
    Device device;
    std::shared_ptr<Container> project;
    Scenes scenes;

private:
    void Step();
    double _steps = 0;
};
