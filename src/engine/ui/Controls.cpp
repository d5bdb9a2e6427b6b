#include "engine/ui/Controls.h"

#include "engine/ui/Ui.h"

namespace {
const Colour Ink = Colour::Hex(0x050A14), Muted = Colour::Hex(0x7C90A6);

size_t ByteOf(std::string_view text, size_t letter) {
    size_t at = 0;
    while (letter-- && at < text.size()) NextLetter(text, at);
    return at;
}
}  // namespace

// ---- button

void Button::OnCreated() {
    // a face without sizes of its own follows the button's height, and glyphs take the colour of the text
    const float high = height > 0 ? height : 108;
    const float letters = high >= 170 ? 64 : std::round(std::min(56.0f, high * 0.37f));
    Colour colour{1, 0.957f, 0.878f};
    for (Label* label : Owner().GetAll<Label>()) {
        if (label->size <= 0) label->size = letters;
        colour = label->colour;
    }
    for (Image* icon : Owner().GetAll<Image>()) {
        if (icon->height == 0)
            icon->height = std::round(icon->Owner().Parent()->Children().size() > 1 ? letters * 1.15f : high * 0.5f);
        if (icon->picture.starts_with("ic_") && icon->tint == Colour{}) icon->tint = colour;
    }
    ShowState();
}

void Button::SetInteractable(bool isInteractable) {
    if (enabled == isInteractable) return;
    enabled = isInteractable;
    if (!enabled) LetGo();
    ShowState();
}

void Button::ShowState() {
    if (enabled) {
        for (auto& [label, colour] : _faces)
            if (label) label->SetColour(colour);
        _faces.clear();
    } else if (_faces.empty() && !disabledPicture.empty()) {
        for (Label* label : Owner().GetAll<Label>()) {
            _faces.emplace_back(label, label->colour);
            label->SetColour(Muted);
        }
    }
}

Vec2 Button::Measure(float mostWidth) {
    const Vec2 content = Stack::Measure(mostWidth);
    return picture.empty() ? content : Vec2{std::max(content.x, 88.0f), std::max(content.y, 88.0f)};
}

void Button::Draw(Painter& painter) {
    const std::string& name = enabled || disabledPicture.empty() ? picture : disabledPicture;
    if (!name.empty())
        painter.DrawNine(Picture::Find(name), LocalRect(), _isPressed ? tint * Colour::Hex(0xD8D8D8) : tint);
}

Transform Button::Motion() const {
    if (!_isPressed) return {};
    return {0.96f, 0, 0, 0.96f, {0, 4}};
}

void Button::OnPress(Vec2) {
    if (!enabled) return;
    _isPressed = true;
    pressed.Raise();
}

void Button::LetGo() {
    if (std::exchange(_isPressed, false)) released.Raise();
}

void Button::OnCancel() { LetGo(); }

void Button::OnRelease(Vec2, bool isInside) {
    const bool wasPressed = _isPressed;
    const Ref<Button> self = this;
    LetGo();
    if (!isInside || !self) return;
    if (!enabled && _ui) _ui->refused.Raise();
    if (!wasPressed) return;
    if (_ui && !sound.empty()) _ui->sound.Raise(sound);
    clicked.Raise();  // may destroy the button
}

// ---- toggle

void Toggle::SetOn(bool on, bool tells) {
    if (isOn == on) return;
    isOn = on;
    if (tells) changed.Raise(on);
}

void Toggle::OnRelease(Vec2, bool isInside) {
    if (!isInside) return;
    if (_ui) _ui->sound.Raise(isOn ? "ToggleOff" : "ToggleOn");
    SetOn(!isOn);
}

void Toggle::OnUpdate() {
    const float goal = isOn ? 1.0f : 0.0f;
    if (_knob < 0) _knob = goal;
    const float step = float(_clock->UnscaledDelta()) / 0.12f;
    _knob = std::clamp(goal, _knob - step, _knob + step);
}

Vec2 Toggle::Measure(float) { return isBox ? Vec2{76, 76} : Vec2{136, 72}; }

void Toggle::Draw(Painter& painter) {
    if (isBox) return painter.Draw(Picture::Find(isOn ? "check_on" : "check_off"), LocalRect());
    static const Picture pill = Picture::Find("pill"), knob = Picture::Find("knob");
    const float at = _knob < 0 ? (isOn ? 1.0f : 0.0f) : _knob;
    const Rect rect = LocalRect();
    painter.DrawNine(pill, rect, Ink);
    painter.DrawNine(pill, rect.Grown(-5), Lerp(Colour::Hex(0x33485F), Colour::Hex(0x12B87A), at));
    painter.Draw(knob, {Lerp(rect.x, rect.Right() - 74, at), rect.y - 1, 74, 74});
}

// ---- slider

void Slider::SetValue(float to, bool tells) {
    to = std::clamp(isWhole ? std::round(to) : to, min, max);
    if (value == to) return;
    value = to;
    if (tells) changed.Raise(to);
}

void Slider::Follow(Vec2 point) {
    const float room = Size().x - 72;
    SetValue(min + (max - min) * std::clamp(room > 0 ? (point.x + room / 2) / room : 0, 0.0f, 1.0f));
}

void Slider::Draw(Painter& painter) {
    static const Picture pill = Picture::Find("pill"), knob = Picture::Find("knob");
    const Rect rect = LocalRect();
    const float share = max > min ? (value - min) / (max - min) : 0;
    const float at = rect.x + 36 + (rect.w - 72) * share;
    painter.DrawNine(pill, {rect.x + 10, -13, rect.w - 20, 26}, Ink);
    painter.DrawNine(pill, {rect.x + 15, -8, std::max(16.0f, at - rect.x - 15), 16}, Colour::Hex(0xFFB23D));
    painter.Draw(knob, {at - 36, -36, 72, 72});
}

// ---- text input

void TextField::SetValue(std::string_view text, bool tells) {
    std::string clean;
    size_t letters = 0;
    for (size_t at = 0; at < text.size() && letters < size_t(std::max(0, maxLength));) {
        const char32_t letter = NextLetter(text, at);
        if (letter < U' ' || letter == 0x7F || letter == U'\uFFFD') continue;
        AppendLetter(clean, letter);
        letters++;
    }
    _cursor = std::min(_cursor, letters);
    if (clean == value) return;
    value = clean;
    if (tells) changed.Raise(value);
}

void TextField::Insert(std::string_view text) {
    const size_t before = LetterCount(value), at = ByteOf(value, _cursor);
    const std::string whole = value.substr(0, at) + std::string(text) + value.substr(at);
    const size_t cursor = _cursor;
    SetValue(whole);
    _cursor = std::min(cursor + LetterCount(value) - std::min(before, LetterCount(value)), LetterCount(value));
}

void TextField::OnKey(std::string_view name) {
    const size_t count = LetterCount(value);
    const auto erase = [&](size_t letter) {
        std::string rest = value;
        rest.erase(ByteOf(value, letter), ByteOf(value, letter + 1) - ByteOf(value, letter));
        SetValue(rest);
    };
    if (name == "Backspace" && _cursor > 0) {
        _cursor--;
        erase(_cursor);
    } else if (name == "Delete" && _cursor < count) {
        erase(_cursor);
    } else if (name == "Left" && _cursor > 0) {
        _cursor--;
    } else if (name == "Right" && _cursor < count) {
        _cursor++;
    } else if (name == "Home") {
        _cursor = 0;
    } else if (name == "End") {
        _cursor = count;
    } else if (name == "Enter") {
        _ui->SetFocus(nullptr);
        submitted.Raise(value);
    } else if (name == "Escape") {
        _ui->SetFocus(nullptr);
    }
}

void TextField::OnFocus(bool hasFocus) {
    if (hasFocus) _cursor = LetterCount(value);
}

void TextField::OnRelease(Vec2, bool isInside) {
    if (isInside) _ui->SetFocus(this);
}

void TextField::Draw(Painter& painter) {
    static const Picture well = Picture::Find("well");
    const Rect rect = LocalRect();
    painter.DrawNine(well, rect);
    TextStyle style;
    style.size = size;
    style.colour = {};
    const bool isEmpty = value.empty(), hasFocus = _ui && _ui->Focus() == this;
    const auto layout = TextLayout::Make(isEmpty && !hasFocus && !hintKey.empty() ? Texts::Get(hintKey) : value, style);
    const float room = rect.w - 56, cursor = layout->CursorAt(_cursor).x;
    _scroll = hasFocus ? std::clamp(_scroll, std::max(0.0f, cursor - room), std::max(0.0f, cursor)) : 0;
    painter.PushClip({rect.x + 20, rect.y, rect.w - 40, rect.h});
    painter.Draw(*layout, {rect.x + 28 - _scroll, -layout->Size().y / 2},
                 isEmpty ? Colour::Hex(0x7FA6CC) : Colour::Hex(0xFFF4E0));
    if (hasFocus && std::fmod(_clock->UnscaledTime(), 1.0) < 0.6)
        painter.Fill({rect.x + 28 - _scroll + cursor, -size * 0.55f, 3, size * 1.1f}, Colour::Hex(0xFFB23D));
    painter.PopClip();
}

// ---- tabs

void TabBar::OnCreated() {
    if (!keys.empty()) SetKeys(keys);
}

void TabBar::SetKeys(std::vector<std::string> textKeys) {
    for (Item& item : _tabs) item.button->Destroy();
    _tabs.clear();
    keys = std::move(textKeys);
    for (size_t i = 0; i < keys.size(); i++) {
        Object& object = Owner().AddChild(keys[i]);
        Button& button = object.Add<Button>();
        button.Inject(*_ui);
        button.grow = 1;
        button.align = {0.5f, 1};
        button.sound = "Tab";
        Label& label = object.AddChild("label").Add<Label>();
        label.key = keys[i];
        label.bold = true;
        label.textAlign = 0.5f;
        label.fits = true;
        label.margin = {14, 0, 14, 0};
        _tabs.push_back({&button, &label, button.clicked.Subscribe([this, i] { Select(int(i)); })});
    }
    ShowTabs();
}

void TabBar::Select(int tab, bool tells) {
    if (tab == selected) return;
    selected = tab;
    ShowTabs();
    if (tells) chosen.Raise(tab);
}

void TabBar::ShowTabs() {
    for (size_t i = 0; i < _tabs.size(); i++) {
        const bool isOpen = int(i) == selected;
        _tabs[i].button->picture = isOpen ? "tab_on" : "tab_off";
        _tabs[i].button->height = isOpen ? 88 : 76;
        _tabs[i].label->size = isOpen ? 36 : 32;
        _tabs[i].label->SetColour(isOpen ? Colour::Hex(0x3A1600) : Colour::Hex(0x9CC0E2));
    }
    Changed();
}

void TabBar::DrawAbove(Painter& painter) {
    const Rect rect = LocalRect();
    painter.Fill({rect.x, rect.Bottom() - 3, rect.w, 6}, Colour::Hex(0xFFB23D));
}
