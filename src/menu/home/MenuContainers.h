#pragma once
#include "engine/ui/Labels.h"
#include "engine/ui/Scroll.h"

// Places for the bubbles of events and offers. Each feature decides whether its bubble is there; the place follows.

/// Has a ground only while a bubble stands on it.
class BubbleIconsContainerView : public Component {
public:
    Image* background = nullptr;
    Element* bubbles = nullptr;
    FIELDS(background, bubbles)
    void OnUpdate() override;
};

/// A list of bubbles with another ground once they are so many that it scrolls.
class ScrollContentActivatorView : public Component {
public:
    ScrollView* scroll = nullptr;
    Element* bubbles = nullptr;
    Image *scrollEnabledBackground = nullptr, *scrollDisabledBackground = nullptr;
    int elementsToEnableScroll = 6;
    FIELDS(scroll, bubbles, scrollEnabledBackground, scrollDisabledBackground, elementsToEnableScroll)
    void OnUpdate() override;

private:
    int _shown = -1;
};
void RegisterMenuContainers();
