#pragma once
#include "engine/scene/Object.h"

class Clock;
class Element;

ENUM(Ease, Linear, SineInOut, QuadIn, QuadOut, QuadInOut, CubicIn, CubicOut, CubicInOut, QuintIn, QuintOut, BackIn,
     BackOut, ElasticIn, ElasticOut, BounceOut)
float EaseAt(Ease ease, float share);

struct TweenState;
/// A running movement. The handle may be dropped; the tween goes on. A task may await it: it continues in the frame
/// after the tween has ended, whatever ended it.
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
    Wait operator co_await() const;

private:
    friend class Tweens;
    std::shared_ptr<TweenState> _state;
};

/// Moves things over time. A tween begins from where its object is when its turn comes, and ends with the object; a
/// group ends with the last object that its members move. Whatever ends so calls nothing.
class Tweens {
public:
    explicit Tweens(Clock& clock) : _clock(clock) {}

    /// Calls `apply` in each frame with a share from 0 to 1 that the curve may overshoot.
    Tween Play(Object* owner, double seconds, std::function<void(float)> apply);
    Tween Value(Object* owner, float from, float to, double seconds, std::function<void(float)> apply);
    Tween Value(Object* owner, Vec2 from, Vec2 to, double seconds, std::function<void(Vec2)> apply);
    Tween Value(Object* owner, Colour from, Colour to, double seconds, std::function<void(Colour)> apply);
    Tween Move(Object& object, Vec2 to, double seconds);
    Tween Turn(Object& object, float degrees, double seconds);
    Tween Scale(Object& object, float to, double seconds);
    Tween Fade(Element& element, float to, double seconds);
    Tween Shift(Element& element, Vec2 to, double seconds);
    /// It comes into sight, from that size at once to a little beyond its own, and back.
    Tween Pop(Object& object, double seconds, float from = 0);
    /// A short growth and back: a counter that has received something.
    Tween Punch(Object& object, float by = 0.14f, double seconds = 0.22);
    /// From side to side: it cannot be had.
    Tween Shake(Element& element);

    /// One after another. The whole is a tween too: it can wait, loop, be completed, and stand in another one.
    /// It is unscaled if a step is. A curve of its own bends the time of all that is in it.
    Tween Sequence(std::vector<Tween> steps);
    /// All at once; ends with the longest.
    Tween Together(std::vector<Tween> parts);

    void Update();
    size_t Count() const { return _running.size(); }

private:
    Tween Start(std::shared_ptr<TweenState> state);
    Tween Group(std::vector<Tween> members, bool isSequence);
    Clock& _clock;
    std::vector<std::shared_ptr<TweenState>> _running;
};
