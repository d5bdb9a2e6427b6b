#pragma once
#include "drilling/run/RunState.h"
#include "economy/unlocks/Tutorials.h"

/// Whoever has ended a run knows how to fly: from then on the game begins in the menu.
class FirstRun {
public:
    static constexpr int KnowsHowToFly = 2;  // the step that the start asks for
    FirstRun(LevelProgressionEvents& run, ITutorialRepository& tutorials) : _run(run), _tutorials(tutorials) {}
    void Initialize() {
        _finished = _run.OnMatchFinished.Subscribe([this] {
            if (_tutorials.GetTutorialComplete(TutorialType::StartTutorial)) return;
            _tutorials.SetTutorialStepComplete(TutorialType::StartTutorial, KnowsHowToFly);
            _tutorials.SetTutorialComplete(TutorialType::StartTutorial);
        });
    }

private:
    LevelProgressionEvents& _run;
    ITutorialRepository& _tutorials;
    Subscription _finished;
};
