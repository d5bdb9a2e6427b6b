#pragma once
#include "engine/scene/Object.h"

class Label;
struct AppState;

/// How long something still takes. Layouts have it as <countdown name="timer"/>.
class Countdown : public Component {
public:
    Label* time = nullptr;
    std::string key;  // of a sentence around it: "New goods in {0}"
    FIELDS(time, key)
    NEEDS(_app)
    /// Asks `secondsLeft` all the time, so that an end that is moved, or a clock that is set, shows at once.
    void Start(std::function<double()> secondsLeft);
    void OnUpdate() override;
    /// Once, never in the call that starts it, and never behind a film or a payment: what they bring is heard first.
    Subject<> OnEnd;

private:
    int64_t ShowLeft();
    AppState* _app = nullptr;
    std::function<double()> _secondsLeft;
    int64_t _shown = -1;
};
