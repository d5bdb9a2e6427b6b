#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Scroll.h"

/// Pages in a row, one of them in the middle. A swipe brings its neighbour; a slow drag lets go at the nearest one.
class HorizontalSnappingScrollView : public ScrollView {
public:
    static constexpr double MostOfSwipe = 0.5;  // seconds
    NEEDS_WITH(ScrollView, _time)
    int Count() { return int(Pages().size()); }
    void SnapTo(int page, float seconds = 0.15f);
    int CurrentPageIndex = 0;
    Subject<> OnPageChanged;

    void OnDragBegin(Vec2 point) override;
    void OnDragEnd(Vec2 point) override;

private:
    const std::vector<Element*>& Pages() { return Children()[0]->Children(); }
    /// Where it stands when this page is in the middle.
    float OffsetOf(int page);
    int Nearest();
    Clock* _time = nullptr;
    double _begun = 0;
    float _from = 0;
};

/// Such pages with arrows where there is more, and a mark for each. Without pages it is not there.
class CarouselView : public Component {
public:
    HorizontalSnappingScrollView* pages = nullptr;
    Button *left = nullptr, *right = nullptr;
    std::vector<Image*> mark;
    Colour lit, unlit;
    FIELDS(pages, left, right, mark, lit, unlit)
    void OnCreated() override;
    void OnUpdate() override;
    /// Once its pages know whether they are there.
    void Redraw();

private:
    int _count = -1;
    Subscriptions _subscriptions;
};
