#pragma once
#include "engine/ui/Labels.h"

class Ui;

/// Anything that can be tapped; what lies in it is its face. Its click is heard when the finger leaves it inside.
class Button : public Stack {
public:
    std::string picture, disabledPicture;
    Colour tint;
    std::string sound = "ButtonPress";
    bool enabled = true, isGrey = false;
    /// While it is held it clicks again and again, in game time; then not when the finger leaves.
    bool repeats = false;
    float repeatDelay = 0.5f, repeatInterval = 0.1f;
    bool glows = false;  // the one next step: light around it while it can be used
    FIELDS_WITH(Stack, picture, disabledPicture, tint, sound, enabled, repeats, repeatDelay, repeatInterval, glows)

    NEEDS(_ui, _clock)
    /// A disabled button shows its other picture and muted texts; a tap on it is refused.
    void SetInteractable(bool isInteractable);
    bool IsInteractable() const { return enabled; }
    /// Looks disabled, yet a tap is heard: whoever wants what is too dear learns what is missing.
    void SetMuted(bool isMuted);
    bool IsPressed() const { return _isPressed; }
    /// Of its parts "label", "sub" and "icon".
    void SetText(std::string_view text) { Part<Label>("label").SetText(text); }
    void SetKey(std::string_view textKey) { Part<Label>("label").SetKey(textKey); }
    void SetSub(std::string_view text) { Part<Label>("sub").SetText(text); }
    /// "gold", "steel", "red" …: its plate, and letters that suit it.
    void SetKind(std::string_view kind);
    void SetIcon(std::string_view name) { Part<Image>("icon").SetPicture(name); }

    Subject<> clicked;
    /// When the finger comes and goes, for buttons that are held.
    Subject<> pressed, released;

    void OnCreated() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void Draw(Painter& painter) override;
    Transform Motion() const override;
    bool TakesTouch() const override { return true; }
    void OnPress(Vec2) override;
    void OnRelease(Vec2, bool isInside) override;
    void OnCancel() override;
    bool WantsDrag(Vec2) const override { return repeats; }
    void OnDragEnd(Vec2 point) override { OnRelease(point, LocalRect().Grown(24).Contains(point)); }
    std::string WhyRefused() const override { return enabled ? "" : Name() + " is disabled"; }

protected:
    Vec2 Measure(float mostWidth) override;

private:
    void ShowState();
    void LetGo();
    void Click();
    Ui* _ui = nullptr;
    Clock* _clock = nullptr;
    // its texts and pictures, and their colours while it is enabled
    std::vector<std::pair<Ref<Label>, Colour>> _faces;
    std::vector<std::pair<Ref<Image>, Colour>> _pictures;
    double _held = 0, _nextClick = 0;
    bool _isPressed = false, _isMuted = false, _looksMuted = false, _hasRepeated = false;
};

class Toggle : public Element {
public:
    bool isOn = false;
    bool isBox = false;  // a box with a tick instead of a switch
    FIELDS_WITH(Element, isOn, isBox)
    NEEDS(_ui, _clock)
    void SetOn(bool on, bool tells = true);
    Subject<bool> changed;

    void Draw(Painter& painter) override;
    void OnUpdate() override;
    bool TakesTouch() const override { return true; }
    void OnRelease(Vec2, bool isInside) override;

protected:
    Vec2 Measure(float) override;

private:
    Ui* _ui = nullptr;
    Clock* _clock = nullptr;
    float _knob = -1;
};

class Slider : public Element {
public:
    float min = 0, max = 1, value = 0;
    bool isWhole = false;
    FIELDS_WITH(Element, min, max, value, isWhole)
    void SetValue(float to, bool tells = true);
    Subject<float> changed;

    void Draw(Painter& painter) override;
    bool TakesTouch() const override { return true; }
    void OnPress(Vec2 point) override { Follow(point); }
    bool WantsDrag(Vec2 movement) const override { return std::abs(movement.x) > std::abs(movement.y); }
    void OnDrag(Vec2 point) override { Follow(point); }

protected:
    Vec2 Measure(float mostWidth) override { return {std::min(mostWidth, 480.0f), 72}; }

private:
    void Follow(Vec2 point);
};

/// One line of text that the player types.
class TextField : public Element {
public:
    std::string value, hintKey;
    int maxLength = 40;  // letters
    float size = 36;
    bool showsCapitals = false;  // whatever is typed
    FIELDS_WITH(Element, value, hintKey, maxLength, size, showsCapitals)
    NEEDS(_ui, _clock)
    void SetValue(std::string_view text, bool tells = true);
    Subject<std::string> changed;
    Subject<std::string> submitted;

    void Insert(std::string_view text);
    void OnKey(std::string_view name);
    void OnFocus(bool hasFocus);
    void Draw(Painter& painter) override;
    bool TakesTouch() const override { return true; }
    void OnRelease(Vec2 point, bool isInside) override;

protected:
    Vec2 Measure(float mostWidth) override { return {std::min(mostWidth, 700.0f), 104}; }

private:
    std::string Shown() const { return showsCapitals ? ToUpper(value) : value; }
    Ui* _ui = nullptr;
    Clock* _clock = nullptr;
    size_t _cursor = 0;  // in letters
    float _scroll = 0;
};

/// Tabs below a page's head; a switch between few choices; small buttons of which one is lit; the dock of a screen.
ENUM(TabLook, Tabs, Pill, Buttons, Dock)

/// Tabs in a row, one of them open.
class TabBar : public Row {
public:
    std::vector<std::string> keys;   // text keys, one a tab
    std::vector<std::string> icons;  // pictures, in the same order
    std::vector<int> marks;          // tabs with a red dot
    int selected = 0;
    TabLook look = TabLook::Tabs;
    float size = 0;  // of the letters; 0: as its look has it
    FIELDS_WITH(Row, keys, icons, marks, selected, look, size)
    NEEDS(_ui, _clock, _services)
    void Select(int tab, bool tells = true);
    void SetKeys(std::vector<std::string> textKeys);
    int Count() const { return int(_tabs.size()); }
    Button& Tab(int tab) const { return *_tabs[size_t(tab)].button; }
    /// A red dot: something new or to collect.
    void SetMark(int tab, bool isMarked);
    /// A green arrow: something can be improved.
    void SetGain(int tab, bool hasGain);
    /// A locked tab shows a lock, and a tap on it only tells `lockedTapped`.
    void SetLocked(int tab, bool isLocked);
    Subject<int> chosen, lockedTapped;

    void OnCreated() override;
    void Draw(Painter& painter) override;
    void DrawAbove(Painter& painter) override;

private:
    struct Item {
        Button* button;
        Label* label;
        Image *icon, *mark, *gain, *lock;
        bool isLocked = false;
        Subscription click;
    };
    void ShowTabs();
    Ui* _ui = nullptr;
    Container* _services = nullptr;
    Clock* _clock = nullptr;
    std::vector<Item> _tabs;
};
