#pragma once
#include "engine/scene/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Texts.h"

/// All canvases, and the fingers that touch them. Points are device pixels. A simulated tap goes the same way as a real
/// one.
class Ui {
public:
    void SetScreen(Vec2 size, Edges safeArea = {});
    Vec2 ScreenSize() const { return _screen; }
    const Edges& SafeArea() const { return _safe; }
    /// Device pixels for one unit.
    float Scale() const;

    /// Each finger has a number while it is down. One at a time taps and drags, so that no two buttons can be pressed at
    /// once; a stick has its own beside it.
    void Down(Vec2 point, int64_t finger = 0);
    void Move(Vec2 point, int64_t finger = 0);
    void Up(Vec2 point, int64_t finger = 0);
    /// The system took all fingers away.
    void Cancel();
    /// Once a frame: a press ends when its button can no longer be tapped, and a stick takes the finger that waits there.
    void Update();
    void Wheel(Vec2 point, float steps);
    /// Letters for the field that has the focus; and Backspace, Delete, Left, Right, Home, End, Enter, Escape.
    void Type(std::string_view text);
    void Key(std::string_view name);
    class TextField* Focus() const;
    void SetFocus(TextField* field);

    void Layout();
    void Draw(Painter& painter);

    // ---- for whoever plays without hands
    struct Found {
        Element* element = nullptr;
        std::string problem;  // why it cannot be tapped; empty if it can
    };
    /// By the name of an element, or by a text that stands on it.
    Found Find(std::string_view nameOrText, Object* inside = nullptr);
    /// A full tap on its middle; false if it cannot be tapped.
    bool Tap(Element& element);
    std::string WhyNotTappable(Element& element);
    std::vector<std::string> VisibleTexts();
    /// Everything that a finger could use now.
    std::vector<Element*> Touchables();

    /// The innermost element that takes or blocks a touch there.
    Element* At(Vec2 point);

    /// Ids of sounds that elements want to make: "ButtonPress".
    Subject<std::string> sound;
    /// A tap on something that refuses it.
    Subject<> refused;
    /// A key's name, while no field takes what is typed: "F1", "T".
    Subject<std::string> keyPressed;
    /// Where a finger has left the screen.
    Subject<Vec2> lifted;
    const std::vector<Canvas*>& Canvases() const { return _canvases; }

private:
    friend class Canvas;
    void Add(Canvas& canvas);
    void Remove(Canvas& canvas);
    Element* Hit(Element& element, const Transform& parent, Vec2 point, float least);

    struct Finger {
        int64_t number;
        Vec2 downAt, at;
        Ref<Element> held;
        Vec2 grip;  // where it came down, in that one's own coordinates
        bool isDragging = false, isRefused = false;
    };
    Finger* Find(int64_t number);
    void Hold(Finger& finger, Element& element);
    void Drag(int64_t number);
    void Release(int64_t number, bool isCancelled);
    /// Lets go of what can no longer be touched.
    void Check(int64_t number);
    bool CanStillTouch(const Finger& finger);
    /// No other finger is in the way of this one.
    bool IsFree(const Element& element, int64_t finger) const;

    std::vector<Canvas*> _canvases;
    Vec2 _screen{1080, 1920};
    Edges _safe;
    std::vector<Finger> _fingers;
    Ref<Element> _focus;
};

/// Makes all elements usable in templates.
void RegisterUi();
