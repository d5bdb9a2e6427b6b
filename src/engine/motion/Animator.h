#pragma once
#include "engine/scene/Object.h"

class Clock;

ENUM(AnimatedValue, Alpha, ShiftX, ShiftY, Scale, ScaleX, ScaleY, Rotation, PositionX, PositionY)

/// One value of one named object: keys are seconds and values, in order.
struct AnimationTrack {
    std::string Target;  // empty: the animator's own object
    AnimatedValue Value = AnimatedValue::Alpha;
    std::vector<Vec2> Keys;
    std::string Ease = "SineInOut";
    FIELDS(Target, Value, Keys, Ease)
};
struct AnimationClip {
    double Length = 0.3;
    bool Loop = false, Unscaled = true;
    std::vector<AnimationTrack> Tracks;
    FIELDS(Length, Loop, Unscaled, Tracks)
};
/// assets/animations/NAME.json: named states.
struct AnimationSet {
    OrderedMap<std::string, AnimationClip> States;
    FIELDS(States)
};

/// Plays the named animations of its object and those below it.
class Animator : public Component {
public:
    std::string animations, state;  // the file, and what it begins with
    FIELDS(animations, state)
    void Inject(Clock& clock) { _clock = &clock; }

    /// An unknown state is logged and ends at once.
    void Play(std::string_view name);
    void Stop() { _clip = nullptr; }
    double LengthOf(std::string_view name) const;
    bool IsPlaying() const { return _clip != nullptr; }
    Subject<std::string> ended;

    void OnCreated() override;
    void OnUpdate() override;

private:
    void Show(double time);
    Clock* _clock = nullptr;
    std::shared_ptr<const AnimationSet> _set;
    const AnimationClip* _clip = nullptr;
    std::string _name;
    double _time = 0;
};

void RegisterMotion();
