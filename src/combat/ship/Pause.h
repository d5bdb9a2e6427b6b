#pragma once
#include "engine/core/Clock.h"
#include "engine/core/Stream.h"
#include "engine/motion/Tweens.h"

class PauseEvents {
public:
    /// True when the game pauses, false when it goes on.
    Subject<bool> OnPause;
};

/// Stops a fight's time. A pause ends with whoever keeps it, mostly a popup, and time goes on after the last one.
class PauseService {
public:
    PauseService(PauseEvents& events, Clock& clock, Tweens& tweens)
        : _pauseEvents(events), _brake(clock, 1), _tweens(tweens) {}
    Subscription Pause() { return Begin(true, nullptr); }
    /// Time slows down before, and comes back slowly. A pause meanwhile cuts that off, and it begins again afterwards.
    Subscription SlowToPause(std::function<void()> onPaused) { return Begin(false, std::move(onPaused)); }
    bool IsGamePaused() const { return _gameIsPaused; }
    void Dispose() { _slide.Kill(); }

private:
    struct Hold;
    Subscription Begin(bool isStopped, std::function<void()> onPaused);
    void End(const Hold& hold);
    /// Time does what all together want.
    void Follow(double secondsBack = 0);
    void StopSlowed();
    Tween SlideTo(float timeScale, double seconds);
    PauseEvents& _pauseEvents;
    TimeBrake _brake;
    Tweens& _tweens;
    Tween _slide;
    std::vector<Hold*> _holds;
    bool _gameIsPaused = false;
    std::shared_ptr<PauseService*> _life = std::make_shared<PauseService*>(this);
};

void InstallPause(Container& container);
