#include "engine/Engine.h"

Engine::Engine(EngineOptions given)
    : options(std::move(given)),
      clock(options.utcMilliseconds),
      random(options.seed),
      templates(world),
      project(Container::Create(nullptr, "the project")),
      scenes(world, templates, *project, clock) {
    RegisterUi();
    project->BindInstance(*this);
    project->BindInstance(clock);
    project->BindInstance(random);
    project->BindInstance(probes);
    project->BindInstance(app);
    project->BindInstance(world);
    project->BindInstance(templates);
    project->BindInstance(ui);
    project->BindInstance(scenes);
}

Engine::~Engine() {
    scenes.EndAll();
    project->Stop();
}

void Engine::Step() {
    project->FixedTick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().FixedTick();
    world.FixedUpdate();
    TaskLoop::Get().Step();
}

void Engine::Frame(double seconds) {
    clock.Frame(seconds);
    world.StartNew();
    _steps += clock.Delta();
    for (; _steps >= Clock::Step && clock.TimeScale() > 0; _steps -= Clock::Step) Step();

    TaskLoop::Get().Frame(clock.Delta(), clock.UnscaledDelta());
    project->Tick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().Tick();
    world.StartNew();
    world.Update();

    project->LateTick();
    for (size_t i = 0; i < scenes.Loaded().size(); i++) scenes.Loaded()[i]->Services().LateTick();
    world.LateUpdate();
    TaskLoop::Get().EndFrame();
    world.FreeDestroyed();
}

void Engine::DrawWorld(Painter&, Vec2) {}

void Engine::SetFocus(bool focus) {
    if (std::exchange(app.hasFocus, focus) != focus) app.focus.Raise(focus);
}

void Engine::SetPaused(bool paused) {
    if (std::exchange(app.isPaused, paused) != paused) app.pause.Raise(paused);
}

void Engine::Quit() {
    SetFocus(false);
    SetPaused(true);
    app.quit.Raise();
}
