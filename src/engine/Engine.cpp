#include "engine/Engine.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Sprites.h"

Engine::Engine(EngineOptions given)
    : options(std::move(given)),
      dataFolder{options.dataFolder},
      clock(options.utcMilliseconds),
      random(options.seed),
      viewRandom(options.seed),
      physics(world),
      templates(world),
      tweens(clock),
      sound(options.isPlaytest || options.isSilent),
      preferences(options.dataFolder),
      device(preferences, options.language, options.isPlaytest),
      project(Container::Create(nullptr, "the project")),
      scenes(world, templates, *project, clock) {
    RegisterUi();
    RegisterPhysics();
    RegisterDrawing();
    RegisterMotion();
    project->BindInstance(*this);
    project->BindInstance(clock);
    project->BindInstance(dataFolder);
    project->BindInstance(random);
    project->BindInstance(viewRandom);
    project->BindInstance(probes);
    project->BindInstance(app);
    project->BindInstance(world);
    project->BindInstance(physics);
    project->BindInstance(templates);
    project->BindInstance(ui);
    project->BindInstance(tweens);
    project->BindInstance(animators);
    project->BindInstance(sound);
    project->BindInstance(preferences);
    project->BindInstance(device);
    project->BindInstance(scenes);
    probes.Add("sound", [this](std::string_view name) { return Json(sound.CountOf(name)); });  // "sound.CardPop"
}

Engine::~Engine() {
    scenes.EndAll();
    world.Clear();
    project->Stop();
}

void Engine::Step() {
    project->FixedTick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().FixedTick();
    world.FixedUpdate();
    TaskLoop::Get().Step();
    physics.Step(Clock::Step);
}

void Engine::Frame(double seconds) {
    clock.Frame(seconds);
    world.StartNew();
    _steps += clock.Delta();
    if (_steps >= Clock::Step) physics.BeginSteps();
    for (; _steps >= Clock::Step && clock.TimeScale() > 0; _steps -= Clock::Step) Step();
    physics.Show(float(std::min(1.0, _steps / Clock::Step)));

    TaskLoop::Get().Frame(clock.Delta(), clock.UnscaledDelta());
    project->Tick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().Tick();
    world.StartNew();
    world.Update();
    tweens.Update();
    animators.Update();
    ui.Update();

    project->LateTick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().LateTick();
    world.LateUpdate();
    sound.Update(clock.UnscaledDelta());
    TaskLoop::Get().EndFrame();
    world.FreeDestroyed();
}

void Engine::DrawWorld(Painter& painter, Vec2 screen) {
    Camera* camera = Camera::Current();
    if (!camera) return;
    camera->SetScreen(screen);
    DrawWorldThrough(*camera, world.Root(), painter);
}

void Engine::SetFocus(bool focus) {
    if (std::exchange(app.hasFocus, focus) != focus) app.focus.Raise(focus);
}

void Engine::SetPaused(bool paused) {
    sound.SetPaused(paused);
    if (std::exchange(app.isPaused, paused) != paused) app.pause.Raise(paused);
}

void Engine::Quit() {
    SetFocus(false);
    SetPaused(true);
    app.quit.Raise();
}
