#pragma once
#include "engine/motion/Tweens.h"

class Clock;
class Animator;

ENUM(AnimatedValue, Alpha, ShiftX, ShiftY, Scale, ScaleX, ScaleY, Rotation, PositionX, PositionY)

/// One value of one named object. Keys are seconds and values, in order: ["0,1", "0.3,1.2"].
struct AnimationTrack {
    std::string Target;  // empty: the animator's own object
    AnimatedValue Value = AnimatedValue::Alpha;
    std::vector<Vec2> Keys;
    ::Ease Ease = ::Ease::SineInOut;  // from each key to the next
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
    /// Throws what is wrong with the file.
    static std::shared_ptr<const AnimationSet> Load(const std::string& name);
};

/// Moves all animators that play, once a frame and after the tweens: where both hold a value, the animation counts.
class Animators {
public:
    void Update();

private:
    friend class Animator;
    std::vector<Animator*> _active;
};

/// Plays the named animations of its object and those below it.
///
///     <picture name="dot"><animator animations="Idle" state="Pulse"/></picture>
class Animator : public Component {
public:
    std::string animations, state;  // the file, and what it begins with
    float blend = 0;                // seconds in which a state takes over from whatever was before
    FIELDS(animations, state, blend)
    NEEDS(_clock, _animators)

    /// Takes the place of what is playing, which then ends unheard. An unknown state is logged and ends at once.
    void Play(std::string_view name);
    void Stop() { _clip = nullptr; }
    double LengthOf(std::string_view name) const;
    bool IsPlaying() const { return _clip != nullptr; }
    /// The state that has come to its end. Loops have none.
    Subject<std::string> ended;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Animators;
    void Advance();
    void Show(double time);
    Clock* _clock = nullptr;
    Animators* _animators = nullptr;
    std::shared_ptr<const AnimationSet> _set;
    const AnimationClip* _clip = nullptr;
    std::vector<Ref<Object>> _targets;  // of the clip's tracks
    std::vector<float> _before;         // their values when it began
    std::string _name;
    double _time = 0;
};

void RegisterMotion();
