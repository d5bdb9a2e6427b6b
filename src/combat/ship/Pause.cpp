#include "combat/ship/Pause.h"

#include "engine/core/Clock.h"

void PauseService::PauseGame(bool paused) {
    _slide.Kill();
    _gameIsPaused = paused;
    _clock.SetTimeScale(paused ? 0 : 1);
    _pauseEvents.OnPause.Raise(paused);
}

void PauseService::SlideTo(float timeScale, double seconds, std::function<void()> done) {
    _slide.Kill();
    _slide = _tweens
                 .Value(nullptr, float(_clock.TimeScale()), timeScale, seconds,
                        [this](float scale) { _clock.SetTimeScale(scale); })
                 .With(Ease::QuadOut)
                 .Unscaled();
    if (done) _slide.Then(std::move(done));
}

void PauseService::AnimateToPause(std::function<void()> onComplete) {
    SlideTo(0.1f, 1, [this, onComplete] {
        PauseGame(true);
        if (onComplete) onComplete();
    });
}

void PauseService::AnimateOutPause(std::function<void()> onComplete) {
    _pauseEvents.OnPause.Raise(false);
    SlideTo(1, 0.5, std::move(onComplete));
}

void PauseService::Dispose() {
    _slide.Kill();
    _clock.SetTimeScale(1);
}

void InstallPause(Container& container) {
    container.Bind<PauseEvents>();
    container.Bind<PauseService>().As<IPauseService>();
}
