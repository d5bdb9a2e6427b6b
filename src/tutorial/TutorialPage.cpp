#include "tutorial/TutorialPage.h"

#include "tutorial/TutorialCanvas.h"

Task<> Heard(Stream<> stream) {
    bool isHeard = false;
    const auto heard = stream.First().Subscribe([&isHeard] { isHeard = true; });
    co_await Until([&isHeard] { return isHeard; });
}

Task<bool> DialogTutorialStepBase::Play(TutorialCanvasView& view) const {
    co_await view.Say(Text, Top);
    co_return true;
}

void ShowButtonWithArrowDialog::Point(TutorialCanvasView& view) const { view.PointAt(Target, Text, HoleScale); }

Task<bool> ShowButtonWithArrowDialog::Play(TutorialCanvasView& view) const {
    Point(view);
    co_await Heard(view.tapped);
    co_return true;
}

void RegisterTutorialPages() {
    RegisterKind<TutorialPage, DialogTutorialStepBase>("DialogTutorialStepBase");
    RegisterKind<TutorialPage, ShowButtonWithArrowDialog>("ShowButtonWithArrowDialog");
}
