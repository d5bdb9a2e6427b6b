#include "menu/home/MenuContainers.h"

#include "engine/scene/Templates.h"

namespace {
int CountShown(Element& bubbles) {
    const auto& all = bubbles.Owner().Children();
    return int(std::count_if(all.begin(), all.end(), [](const Object* bubble) { return bubble->IsActiveSelf(); }));
}
}  // namespace

void BubbleIconsContainerView::OnUpdate() { background->SetActive(CountShown(*bubbles) > 0); }

void ScrollContentActivatorView::OnUpdate() {
    const int shown = CountShown(*bubbles);
    if (shown == _shown) return;
    _shown = shown;
    const bool scrolls = shown >= elementsToEnableScroll;
    scrollEnabledBackground->SetActive(scrolls);
    scrollDisabledBackground->SetActive(!scrolls && shown > 0);
    scroll->SetActive(shown > 0);
    scroll->SetOffset(0);
}

void RegisterMenuContainers() {
    Templates::Register<BubbleIconsContainerView>("BubbleIconsContainerView");
    Templates::Register<ScrollContentActivatorView>("ScrollContentActivatorView");
}
