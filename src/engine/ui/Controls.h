#pragma once
#include "engine/ui/Labels.h"

class Ui;

/// Anything that can be tapped; what lies in it is its face. Its click is heard when the finger leaves it inside.
class Button : public Stack {
public:
    std::string picture, disabledPicture;
    Colour tint;
    std::string sound = "ButtonPress";
    bool enabled = true;
    FIELDS_WITH(Stack, picture, disabledPicture, tint, sound, enabled)

    void Inject(Ui& ui) { _ui = &ui; }
    /// A disabled button shows its other picture and muted texts; a tap on it is refused.
    void SetInteractable(bool isInteractable);
    bool IsInteractable() const { return enabled; }
    bool IsPressed() const { return _isPressed; }

    Subject<> clicked;
    /// When the finger comes and goes, for buttons that are held.
    Subject<> pressed, released;

    void OnCreated() override;
    void Draw(Painter& painter) override;
    Transform Motion() const override;
    bool TakesTouch() const override { return true; }
    void OnPress(Vec2) override;
    void OnRelease(Vec2, bool isInside) override;
    void OnCancel() override;
    std::string WhyRefused() const override { return enabled ? "" : Name() + " is disabled"; }

protected:
    Vec2 Measure(float mostWidth) override;

private:
    void ShowState();
    void LetGo();
    Ui* _ui = nullptr;
    std::vector<std::pair<Ref<Label>, Colour>> _faces;  // texts and their colours while it is enabled
    bool _isPressed = false;
};

class Toggle : public Element {
public:
    bool isOn = false;
    bool isBox = false;  // a box with a tick instead of a switch
    FIELDS_WITH(Element, isOn, isBox)
    void Inject(Ui& ui, Clock& clock) { _ui = &ui, _clock = &clock; }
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
    /// The finger left it: time to save.
    Subject<float> settled;

    void Draw(Painter& painter) override;
    bool TakesTouch() const override { return true; }
    void OnPress(Vec2 point) override { Follow(point); }
    void OnRelease(Vec2, bool) override { settled.Raise(value); }
    bool WantsDrag(Vec2 movement) const override { return std::abs(movement.x) > std::abs(movement.y); }
    void OnDrag(Vec2 point) override { Follow(point); }
    void OnDragEnd(Vec2) override { settled.Raise(value); }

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
    FIELDS_WITH(Element, value, hintKey, maxLength, size)
    void Inject(Ui& ui, Clock& clock) { _ui = &ui, _clock = &clock; }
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
    Ui* _ui = nullptr;
    Clock* _clock = nullptr;
    size_t _cursor = 0;  // in letters
    float _scroll = 0;
};

/// Tabs in a row, one of them open.
class TabBar : public Row {
public:
    std::vector<std::string> keys;  // text keys, one a tab
    int selected = 0;
    FIELDS_WITH(Row, keys, selected)
    void Inject(Ui& ui) { _ui = &ui; }
    void Select(int tab, bool tells = true);
    void SetKeys(std::vector<std::string> textKeys);
    /// A tab's button, to put a mark on it.
    Button& Tab(int tab) const { return *_tabs[size_t(tab)].button; }
    Subject<int> chosen;

    void OnCreated() override;
    void DrawAbove(Painter& painter) override;

private:
    struct Item {
        Button* button;
        Label* label;
        Subscription click;
    };
    void ShowTabs();
    Ui* _ui = nullptr;
    std::vector<Item> _tabs;
};
