#pragma once
#include "engine/ui/Element.h"

class Templates;

/// Shows a piece of something larger, and lets the finger move it. It has one child; that may be a column, a row, a
/// grid.
class ScrollView : public Element {
public:
    bool isHorizontal = false;
    Colour ground{0, 0, 0, 0};  // what goes on above or below fades into it; not given: it is cut
    FIELDS_WITH(Element, isHorizontal, ground)
    ScrollView() { clips = true; }
    NEEDS(_clock)

    /// How far it is scrolled, in units, and how far it can be.
    float Offset() const { return _offset; }
    float Room() const;
    void SetOffset(float offset);
    /// 0 is the beginning, 1 the end; moves there in so many seconds.
    void ScrollTo(float share, float seconds = 0.25f);
    /// So that this element inside of it can be seen whole.
    void ScrollTo(Element& element, float seconds = 0.25f);
    Subject<float> scrolled;

    void OnUpdate() override;
    void DrawAbove(Painter& painter) override;
    bool GivesWay() override { return !isHorizontal && height < 0; }
    bool TakesTouch() const override { return true; }
    void OnPress(Vec2) override;
    bool OnTouchInside() override;
    bool WantsDrag(Vec2 movement) const override;
    void OnDragBegin(Vec2 point) override;
    void OnDrag(Vec2 point) override;
    void OnDragEnd(Vec2) override;
    void OnCancel() override { OnDragEnd({}); }
    bool OnWheel(float steps) override;

protected:
    Vec2 Measure(float mostWidth) override;
    void Arrange() override;
    virtual Vec2 ContentSize(float width);
    virtual void Moved();
    /// What stands before the view has grown by so much: the view goes along.
    void Push(float by);
    float Along(Vec2 v) const { return isHorizontal ? v.x : v.y; }

private:
    void Step(float to);
    Clock* _clock = nullptr;
    float _offset = 0, _speed = 0, _grabbedAt = 0, _offsetThere = 0, _last = 0;
    float _from = 0, _to = 0, _takes = 0;
    double _lastTime = 0, _begun = 0;
    bool _isDragged = false;
};

/// A long list of equal cards that exist only while they can be seen.
class CardList : public ScrollView {
public:
    std::string card;       // its template
    std::string freePlace;  // a picture where no card stands, down to the list's end; an empty list shows none
    int columns = 1;        // 0: as many as there is room for
    Vec2 cardSize{0, 160};  // width 0: its share of the list's
    Vec2 gap{20, 20};
    Edges padding;
    FIELDS_WITH(ScrollView, card, freePlace, columns, cardSize, gap, padding)
    NEEDS_WITH(ScrollView, _templates, _services)

    using Fill = std::function<void(Object& card, int index)>;
    /// `fill` is called whenever a card comes into sight.
    void Show(int count, Fill fill);
    /// The same cards, with new content.
    void Refresh();
    void ScrollToCard(int index, float seconds = 0.25f);
    /// Null while it cannot be seen.
    Object* CardAt(int index) const;
    void Draw(Painter& painter) override;

protected:
    Vec2 ContentSize(float width) override;
    void Arrange() override;
    void Moved() override;

private:
    /// Where the card of this number stands, before scrolling.
    Rect PlaceOf(int index) const;
    Vec2 Scrolled() const { return isHorizontal ? Vec2{Offset(), 0} : Vec2{0, Offset()}; }
    int Columns() const;
    float Step() const;
    Vec2 CardSize() const;
    void Fit(bool isMoved);
    struct Shown {
        int index;
        Object* object;
    };
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<Shown> _shown;
    std::vector<Object*> _spare;
    Fill _fill;
    int _count = 0;
};
