#include "tutorial/TutorialPage.h"

#include "tutorial/TutorialCanvas.h"
#include "ui/popups/BottomHudEvents.h"
#include "ui/popups/PopupService.h"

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
    if (!Goal.empty() && view.FindObject(Goal)) co_return true;
    Point(view);
    bool isTapped = false;
    const auto tapped = view.tapped.Subscribe([&isTapped] { isTapped = true; });
    co_await Until([&] { return isTapped || (!Goal.empty() && view.FindObject(Goal)); });
    co_return true;
}

namespace {
/// Passed over by whoever is there already. Any other tab will do as well.
struct GoToTitleMenu : ShowButtonWithArrowDialog {
    Task<bool> Play(TutorialCanvasView& view) const override {
        if (view.Service<PopupService>().IsShowing(PopupName::Title)) co_return true;
        Point(view);
        co_await Heard(view.Service<BottomHudEvents>().OnKeyOpened.Signal());
        co_return true;
    }
};
}  // namespace

void RegisterTutorialPages() {
    RegisterKind<TutorialPage, GoToTitleMenu>("GoToTitleMenu");
    RegisterKind<TutorialPage, DialogTutorialStepBase>("DialogTutorialStepBase");
    RegisterKind<TutorialPage, ShowButtonWithArrowDialog>("ShowButtonWithArrowDialog");
}
