#pragma once
#include "engine/draw/Painter.h"
#include "engine/scene/Object.h"

class Canvas;

/// Space on four sides, written "12", "12,20" (sides, top and bottom) or "12,20,12,40" (left, top, right, bottom).
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;
    Vec2 Sum() const { return {left + right, top + bottom}; }
    std::string ToText() const;
    bool FromText(std::string_view text);
};

ENUM(Fill, None, X, Y, Both)

/// Everything on a canvas. Its container asks for a size (Measure) and gives a place; the object's position is the
/// middle of the element, from the middle of its parent. Lengths are units of a canvas 1080 wide.
class Element : public Component {
public:
    static constexpr bool IsElement = true;

    // ---- settings
    float width = -1, height = -1;  // below 0: as its content needs
    float minWidth = 0, minHeight = 0, maxWidth = 0, maxHeight = 0;
    float grow = 0;  // share of what a row or column has left
    Edges margin;
    Vec2 align{0.5f, 0.5f};    // its place in a stack, and across a row or column: 0 left or top, 1 right or bottom
    Fill fill = Fill::None;    // takes all the room of a stack, or across a row or column
    bool isFree = false;       // its container leaves it alone
    bool blocksTouch = false;  // what lies below it cannot be touched through it
    Vec2 shift;                // drawn this far from its place; for motion
    float alpha = 1;
    Colour multiply;           // tints it and all inside
    bool clips = false;        // hides what lies outside of it
    bool untouchable = false;  // it and all inside: touches fall through
    FIELDS(width, height, minWidth, minHeight, maxWidth, maxHeight, grow, margin, align, fill, isFree, blocksTouch,
           shift, alpha, multiply, clips, untouchable)

    // ---- layout
    Vec2 Size() const { return _size; }
    /// Lays out the whole canvas now, if anything changed.
    void ForceLayout();
    /// Its size or content changed.
    void Changed();
    /// With its own settings and limits applied.
    Vec2 Wanted(float mostWidth);
    /// An empty text takes no room in a row or column, nor a gap.
    virtual bool TakesRoom() { return true; }
    /// It holds something that scrolls, and so can be lower than it wants.
    virtual bool GivesWay();
    void Place(const Rect& inParent, Vec2 parentSize);
    const std::vector<Element*>& Children();
    /// A part of it by name, at any depth: row->Part<Label>("value").SetText("12"). Throws where there is none.
    template <class T>
    T& Part(std::string_view name) const {
        const Object* part = Owner().Find(name);
        T* found = part ? part->Get<T>() : nullptr;
        if (!found) throw std::logic_error(Format("{0} has no such part \"{1}\"", {Name(), name}));
        return *found;
    }

    // ---- places
    Canvas* GetCanvas() const;
    /// From the element's own coordinates (0,0 is its middle) to device pixels.
    Transform ToScreen() const;
    Vec2 FromScreen(Vec2 screen) const { return ToScreen().Inverse() * screen; }
    Rect LocalRect() const { return {-_size.x / 2, -_size.y / 2, _size.x, _size.y}; }
    /// Its bounds in device pixels.
    Rect ScreenRect() const;

    // ---- drawing
    void DrawTree(Painter& painter, const Transform& parent);
    virtual void Draw(Painter&) {}
    virtual void DrawAbove(Painter&) {}
    /// What a pressed button does to itself.
    virtual Transform Motion() const { return {}; }

    // ---- touch; points are in the element's own coordinates
    virtual bool TakesTouch() const { return false; }
    /// Also that of a finger which is down and holds nothing: a stick in a new scene. It has a finger of its own beside
    /// the one that taps, and keeps it under whatever covers it.
    virtual bool TakesHeldTouch() const { return false; }
    virtual void OnPress(Vec2) {}
    /// A finger came down on something inside of it. True if that was all it did: a list in motion stops.
    virtual bool OnTouchInside() { return false; }
    virtual void OnRelease(Vec2, bool /*isInside*/) {}
    /// The touch or drag ends without effect: somebody else drags now, or it can no longer be touched.
    virtual void OnCancel() {}
    /// Asked when the finger has moved a little; from the innermost element outwards.
    virtual bool WantsDrag(Vec2 /*movement*/) const { return false; }
    virtual void OnDragBegin(Vec2) {}
    virtual void OnDrag(Vec2) {}
    virtual void OnDragEnd(Vec2) {}  // or OnCancel
    virtual bool OnWheel(float) { return false; }
    /// Why a tap would do nothing, for whoever plays without hands; empty if it would.
    virtual std::string WhyRefused() const { return {}; }

    void OnEnabled() override { Changed(); }
    void OnDisabled() override { Changed(); }

protected:
    /// The size that the content needs, inside this width.
    virtual Vec2 Measure(float mostWidth);
    /// Gives the children their places; the element's size stands.
    virtual void Arrange();

private:
    friend class Canvas;
    static void ForgetMeasures();
    struct Known {  // measured in this round of layout
        uint64_t round = 0;
        float most = 0;
        Vec2 size;
    };
    Vec2 _size;
    Known _known[2];
    std::vector<Element*> _children;
};

/// One child after another. What is left over goes to those that grow, else by `justify`. Where room is short, the
/// widest of a row give way first, and in a column whatever scrolls.
class Line : public Element {
public:
    float gap = 0, justify = 0;
    Edges padding;
    FIELDS_WITH(Element, gap, justify, padding)

protected:
    explicit Line(bool isRow) : _isRow(isRow) {}
    Vec2 Measure(float mostWidth) override;
    void Arrange() override;

private:
    struct Item {
        Element* element;
        Vec2 size;
    };
    /// The children that it places.
    std::vector<Item> Items();
    std::vector<Item> RowItems(float inside);
    bool _isRow;
};
class Row : public Line {
public:
    Row() : Line(true) {}
};
class Column : public Line {
public:
    Column() : Line(false) {}
};

/// All in one place, the later ones above; each by its own align or fill.
class Stack : public Element {
public:
    Edges padding;
    FIELDS_WITH(Element, padding)

protected:
    Vec2 Measure(float mostWidth) override;
    void Arrange() override;
};

/// Cells of one size in so many columns; the last row stands in the middle if `centresLast`.
class Grid : public Element {
public:
    int columns = 3;
    Vec2 gap{20, 20};
    float cellHeight = -1;  // below 0: that of the highest child
    bool centresLast = false;
    Edges padding;
    FIELDS_WITH(Element, columns, gap, cellHeight, centresLast, padding)

protected:
    Vec2 Measure(float mostWidth) override;
    void Arrange() override;
    float CellWidth(float inside) const { return (inside - gap.x * float(columns - 1)) / float(columns); }
};
