#include "engine/motion/Animator.h"

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Element.h"

namespace {
std::shared_ptr<const AnimationSet> Load(const std::string& name) {
    static std::unordered_map<std::string, std::shared_ptr<const AnimationSet>> sets;
    auto& set = sets[name];
    if (!set)
        set = std::make_shared<AnimationSet>(FromJson<AnimationSet>(Assets::Read("animations/" + name + ".json")));
    return set;
}

float ValueAt(const AnimationTrack& track, float time) {
    const auto& keys = track.Keys;
    if (time <= keys.front().x) return keys.front().y;
    for (size_t i = 1; i < keys.size(); i++)
        if (time < keys[i].x) {
            const float share = (time - keys[i - 1].x) / std::max(1e-6f, keys[i].x - keys[i - 1].x);
            return Lerp(keys[i - 1].y, keys[i].y, EaseAt(Parse<Ease>(track.Ease).value_or(Ease::Linear), share));
        }
    return keys.back().y;
}

void Apply(Object& object, AnimatedValue value, float to) {
    auto* element = object.Get<Element>();
    Vec2 scale = object.Scale(), position = object.Position();
    switch (value) {
        case AnimatedValue::Alpha:
            if (element) element->alpha = to;
            break;
        case AnimatedValue::ShiftX:
            if (element) element->shift.x = to;
            break;
        case AnimatedValue::ShiftY:
            if (element) element->shift.y = to;
            break;
        case AnimatedValue::Scale: object.SetScale(to); break;
        case AnimatedValue::ScaleX: object.SetScale({to, scale.y}); break;
        case AnimatedValue::ScaleY: object.SetScale({scale.x, to}); break;
        case AnimatedValue::Rotation: object.SetRotation(to); break;
        case AnimatedValue::PositionX: object.SetPosition({to, position.y}); break;
        case AnimatedValue::PositionY: object.SetPosition({position.x, to}); break;
    }
}
}  // namespace

void Animator::OnCreated() {
    _set = Load(animations);
    if (!state.empty()) Play(state);
}

double Animator::LengthOf(std::string_view name) const {
    const AnimationClip* clip = _set ? _set->States.Find(name) : nullptr;
    return clip ? clip->Length : 0;
}

void Animator::Play(std::string_view name) {
    const AnimationClip* clip = _set ? _set->States.Find(name) : nullptr;
    _name = name;
    _time = 0;
    _clip = clip;
    if (clip) return Show(0);
    Log::Warning(Format("[Animator] {0} has no state \"{1}\"", {animations, name}));
    ended.Raise(_name);
}

void Animator::Show(double time) {
    for (const AnimationTrack& track : _clip->Tracks) {
        Object* object = track.Target.empty() ? &Owner() : Owner().Find(track.Target);
        if (object && !track.Keys.empty()) Apply(*object, track.Value, ValueAt(track, float(time)));
    }
}

void Animator::OnUpdate() {
    if (!_clip) return;
    _time += _clip->Unscaled ? _clock->UnscaledDelta() : _clock->Delta();
    const double length = std::max(_clip->Length, 1e-3);
    if (_clip->Loop) return Show(std::fmod(_time, length));
    Show(std::min(_time, length));
    if (_time < length) return;
    _clip = nullptr;
    ended.Raise(std::string(_name));
}

void RegisterMotion() { Templates::Register<Animator>("animator"); }
