#include "engine/motion/Tweens.h"

#include "engine/ui/Element.h"

struct TweenState {
    std::function<void(float)> apply;
    std::vector<std::function<void()>> done;
    std::vector<std::shared_ptr<TweenState>> steps;  // of a sequence
    Ref<Object> owner;
    bool hasOwner = false, isUnscaled = false, backAndForth = false, isRunning = true, isStep = false;
    double seconds = 0, delay = 0, time = 0;
    int loops = 1;
    Ease ease = Ease::QuadOut;

    double Length() const { return std::max(seconds, 1e-6); }
    /// True when it has reached its end.
    bool Show(double now) {
        if (now < delay) return false;
        const double turns = (now - delay) / Length();
        const bool isOver = loops >= 0 && turns >= loops;
        const double round = isOver ? double(loops) - 1 : std::floor(turns);
        double share = isOver ? 1 : turns - round;
        if (backAndForth && int64_t(round) % 2) share = 1 - share;
        if (apply) apply(EaseAt(ease, float(share)));
        return isOver;
    }
    void Finish() {
        isRunning = false;
        const auto calls = std::exchange(done, {});
        for (const auto& call : calls) call();
    }
};

float EaseAt(Ease ease, float t) {
    const float u = 1 - t;
    switch (ease) {
        case Ease::Linear: return t;
        case Ease::SineInOut: return 0.5f - 0.5f * std::cos(Pi * t);
        case Ease::QuadIn: return t * t;
        case Ease::QuadOut: return 1 - u * u;
        case Ease::QuadInOut: return t < 0.5f ? 2 * t * t : 1 - 2 * u * u;
        case Ease::CubicIn: return t * t * t;
        case Ease::CubicOut: return 1 - u * u * u;
        case Ease::CubicInOut: return t < 0.5f ? 4 * t * t * t : 1 - 4 * u * u * u;
        case Ease::BackIn: return t * t * (2.4f * t - 1.4f);
        case Ease::BackOut: return 1 - u * u * (2.4f * u - 1.4f);
        case Ease::ElasticOut:
            return t <= 0 || t >= 1 ? t : std::exp2(-10 * t) * std::sin((t * 10 - 0.75f) * 2 * Pi / 3) + 1;
        case Ease::BounceOut: {
            constexpr float n = 7.5625f, d = 2.75f;
            if (t < 1 / d) return n * t * t;
            if (t < 2 / d) return t -= 1.5f / d, n * t * t + 0.75f;
            if (t < 2.5f / d) return t -= 2.25f / d, n * t * t + 0.9375f;
            return t -= 2.625f / d, n * t * t + 0.984375f;
        }
    }
    return t;
}

Tween& Tween::With(Ease ease) { return _state->ease = ease, *this; }
Tween& Tween::After(double seconds) { return _state->delay = seconds, *this; }
Tween& Tween::Unscaled() { return _state->isUnscaled = true, *this; }
Tween& Tween::Loop(int times, bool backAndForth) {
    _state->loops = times;
    _state->backAndForth = backAndForth;
    return *this;
}
Tween& Tween::Then(std::function<void()> done) { return _state->done.push_back(std::move(done)), *this; }
bool Tween::IsRunning() const { return _state && _state->isRunning; }
void Tween::Kill() {
    if (_state) _state->isRunning = false;
}
void Tween::Complete() {
    if (!IsRunning()) return;
    const auto state = _state;
    for (const auto& step : state->steps) Tween(step).Complete();
    state->loops = std::max(1, state->loops);
    state->Show(state->delay + state->Length() * state->loops);
    state->Finish();
}

Tween Tweens::Start(std::shared_ptr<TweenState> state) {
    _running.push_back(state);
    return Tween(std::move(state));
}

Tween Tweens::Play(Object* owner, double seconds, std::function<void(float)> apply) {
    auto state = std::make_shared<TweenState>();
    state->owner = owner;
    state->hasOwner = owner != nullptr;
    state->seconds = seconds;
    state->apply = std::move(apply);
    return Start(std::move(state));
}

Tween Tweens::Value(Object* owner, float from, float to, double seconds, std::function<void(float)> apply) {
    return Play(owner, seconds, [=](float t) { apply(Lerp(from, to, t)); });
}
Tween Tweens::Move(Object& object, Vec2 to, double seconds) {
    return Play(&object, seconds,
                [&object, from = object.Position(), to](float t) { object.SetPosition(Lerp(from, to, t)); });
}
Tween Tweens::Turn(Object& object, float degrees, double seconds) {
    return Play(&object, seconds,
                [&object, from = object.Rotation(), degrees](float t) { object.SetRotation(Lerp(from, degrees, t)); });
}
Tween Tweens::Scale(Object& object, float to, double seconds) {
    return Play(&object, seconds,
                [&object, from = object.Scale(), to](float t) { object.SetScale(Lerp(from, Vec2{to, to}, t)); });
}
Tween Tweens::Fade(Element& element, float to, double seconds) {
    return Play(&element.Owner(), seconds, [&element, from = element.alpha, to](float t) {
        element.alpha = std::clamp(Lerp(from, to, t), 0.0f, 1.0f);
    });
}
Tween Tweens::Shift(Element& element, Vec2 to, double seconds) {
    return Play(&element.Owner(), seconds,
                [&element, from = element.shift, to](float t) { element.shift = Lerp(from, to, t); });
}
Tween Tweens::Punch(Object& object, float by, double seconds) {
    return Play(&object, seconds, [&object, by](float t) { object.SetScale(1 + by * std::sin(t * Pi)); })
        .With(Ease::Linear)
        .Unscaled();
}

Tween Tweens::Sequence(std::vector<Tween> steps) {
    auto state = std::make_shared<TweenState>();
    for (const Tween& step : steps) {
        step._state->isStep = true;
        state->steps.push_back(step._state);
    }
    return Start(std::move(state));
}

void Tweens::Update() {
    const size_t count = _running.size();
    for (size_t i = 0; i < count; i++) {
        const auto state = _running[i];  // what it calls may start and stop others
        if (!state->isRunning || state->isStep) continue;
        if (state->hasOwner && !state->owner) {
            state->isRunning = false;
            continue;
        }
        try {
            double delta = state->isUnscaled ? _clock.UnscaledDelta() : _clock.Delta();
            if (state->steps.empty()) {
                state->time += delta;
                if (state->Show(state->time) && state->isRunning) state->Finish();
                continue;
            }
            while (!state->steps.empty() && state->isRunning) {
                const auto step = state->steps.front();
                if (step->hasOwner && !step->owner) step->isRunning = false;
                step->time += step->isUnscaled ? _clock.UnscaledDelta() : delta;
                if (step->isRunning && !step->Show(step->time)) break;
                if (step->isRunning) step->Finish();
                if (!state->steps.empty()) state->steps.erase(state->steps.begin());
                delta = 0;
            }
            if (state->steps.empty() && state->isRunning) state->Finish();
        } catch (...) {
            state->isRunning = false;
            LogCurrentError("[Tweens] a tween failed");
        }
    }
    std::erase_if(_running, [](const auto& state) { return !state->isRunning; });
}
