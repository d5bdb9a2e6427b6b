#pragma once
#include "engine/scene/Object.h"

class Clock;
class Element;

ENUM(Ease, Linear, SineInOut, QuadIn, QuadOut, QuadInOut, CubicIn, CubicOut, CubicInOut, BackIn, BackOut, ElasticOut,
     BounceOut)
float EaseAt(Ease ease, float share);

struct TweenState;
/// A running movement. The handle may be dropped; the tween goes on.
class Tween {
public:
    Tween() = default;
    explicit Tween(std::shared_ptr<TweenState> state) : _state(std::move(state)) {}

    Tween& With(Ease ease);
    Tween& After(double seconds);
    /// Goes on while the game is paused.
    Tween& Unscaled();
    /// −1 repeats for ever; `backAndForth` turns at each end.
    Tween& Loop(int times, bool backAndForth = false);
    Tween& Then(std::function<void()> done);

    bool IsRunning() const;
    /// Jumps to its end and calls what comes then.
    void Complete();
    /// Stops where it is and calls nothing.
    void Kill();

private:
    friend class Tweens;
    friend class TweenSequence;
    std::shared_ptr<TweenState> _state;
};

/// Moves things over time. A tween ends with the object that it belongs to.
class Tweens {
public:
    explicit Tweens(Clock& clock) : _clock(clock) {}

    /// Calls `apply` in each frame with a share from 0 to 1 that the curve may overshoot.
    Tween Play(Object* owner, double seconds, std::function<void(float)> apply);
    Tween Value(Object* owner, float from, float to, double seconds, std::function<void(float)> apply);
    Tween Move(Object& object, Vec2 to, double seconds);
    Tween Turn(Object& object, float degrees, double seconds);
    Tween Scale(Object& object, float to, double seconds);
    Tween Fade(Element& element, float to, double seconds);
    Tween Shift(Element& element, Vec2 to, double seconds);
    /// A short growth and back: a counter that has received something.
    Tween Punch(Object& object, float by = 0.14f, double seconds = 0.22);

    /// One after another, from the present tween's end.
    Tween Sequence(std::vector<Tween> steps);

    void Update();
    size_t Count() const { return _running.size(); }

private:
    Tween Start(std::shared_ptr<TweenState> state);
    Clock& _clock;
    std::vector<std::shared_ptr<TweenState>> _running;
};
