#pragma once
#include "engine/core/Stream.h"
#include "engine/motion/Tweens.h"

class IPauseEvents {
public:
    /// True when the game pauses.
    Subject<bool> OnPause;
};
using PauseEvents = IPauseEvents;

/// Stops a fight's time, at once or by slowing down.
class IPauseService {
public:
    virtual ~IPauseService() = default;
    /// Ends a slow-down that still runs.
    virtual void PauseGame(bool paused) = 0;
    virtual bool IsGamePaused() const = 0;
    virtual void AnimateToPause(std::function<void()> onComplete = nullptr) = 0;
    /// It counts as running from the first moment on.
    virtual void AnimateOutPause(std::function<void()> onComplete = nullptr) = 0;
};

class PauseService : public IPauseService {
public:
    PauseService(IPauseEvents& events, Clock& clock, Tweens& tweens)
        : _pauseEvents(events), _clock(clock), _tweens(tweens) {}
    void PauseGame(bool paused) override;
    bool IsGamePaused() const override { return _gameIsPaused; }
    void AnimateToPause(std::function<void()> onComplete) override;
    void AnimateOutPause(std::function<void()> onComplete) override;
    /// A scene never leaves its successor standing still.
    void Dispose();

private:
    void SlideTo(float timeScale, double seconds, std::function<void()> done);
    IPauseEvents& _pauseEvents;
    Clock& _clock;
    Tweens& _tweens;
    Tween _slide;
    bool _gameIsPaused = false;
};
void InstallPause(Container& container);
