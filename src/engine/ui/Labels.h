#pragma once
#include "engine/draw/Palette.h"
#include "engine/ui/Element.h"

/// A text: a fixed one, or one by key in the player's language.
class Label : public Element {
public:
    std::string text, key;
    float size = 34;
    bool bold = false;
    Colour colour{1, 0.957f, 0.878f};
    float outline = 0;
    bool shadow = false;
    float textAlign = 0;
    float lineHeight = 1.28f;
    bool rich = false;  // reads marks; never for what other players wrote
    bool fits = false;  // shrinks to 80 % before it wraps
    bool wraps = true;
    FIELDS_WITH(Element, text, key, size, bold, colour, outline, shadow, textAlign, lineHeight, rich, fits, wraps)

    void SetText(std::string_view plain);
    void SetRich(std::string_view marked);
    void SetKey(std::string_view textKey);
    void SetColour(Colour c) { colour = c; }
    /// What stands there, marks included.
    const std::string& Shown() const;
    /// Does it fit its place, with all its letters known?
    std::string WhatIsWrong();
    /// Where its letters stand, in its own coordinates.
    Rect Written();

    Subject<std::string> linkTapped;
    size_t typed = SIZE_MAX;  // so many of its letters are there; the others keep their places free

    void Draw(Painter& painter) override;
    bool TakesRoom() override { return width > 0 || minWidth > 0 || !Shown().empty(); }
    bool TakesTouch() const override { return linkTapped.IsHeard(); }
    void OnRelease(Vec2 point, bool isInside) override;

protected:
    Vec2 Measure(float mostWidth) override;

private:
    const TextLayout& Set(float width);
    void Forget();
    mutable std::shared_ptr<const TextLayout> _layout;
    float _layoutWidth = -1;
    TextStyle _layoutStyle;
    mutable std::string _shown;
    mutable int _known = -1;  // the version of the texts that it comes from
};

ENUM(FillWay, Right, Left, Up, Down, Round)

/// One picture: stretched by its borders if it has some, else whole.
class Image : public Element {
public:
    std::string picture;
    Colour tint;
    bool light = false, flipX = false, isGrey = false;
    bool keepsShape = true;
    float amount = 1;  // how much of it is there
    FillWay way = FillWay::Right;
    float turn = 0;  // degrees a second
    FIELDS_WITH(Element, picture, tint, light, flipX, keepsShape, amount, way, turn)

    NEEDS(_clock)
    void SetPicture(std::string_view name);
    bool TakesRoom() override { return width > 0 || !picture.empty(); }
    void Draw(Painter& painter) override;

protected:
    Vec2 Measure(float mostWidth) override;

private:
    Clock* _clock = nullptr;
    Picture _picture;
    std::string _found;
};

/// Plain colour, from top to bottom: scrims, grounds, hair lines.
class Plain : public Element {
public:
    Colour colour, bottom{0, 0, 0, -1};  // one colour unless the lower one is given
    FIELDS_WITH(Element, colour, bottom)
    void Draw(Painter& painter) override { painter.Fill(LocalRect(), colour, bottom.a < 0 ? colour : bottom); }
};

/// A filled track: health, experience, progress.
class Bar : public Element {
public:
    float value = 0;  // 0 to 1
    Colour colour = Palette::Gold;
    bool trails = false;  // what was lost stays cream for half a second, then runs after
    float trail = 0;      // how far that reaches
    FIELDS_WITH(Element, value, colour, trails, trail)
    NEEDS(_clock)
    /// For all that looks like one: parts from its left end, the lowest first.
    struct Part {
        float share;
        Colour colour;
    };
    static void DrawParts(Painter& painter, const Rect& rect, std::span<const Part> parts);
    void OnUpdate() override;
    void Draw(Painter& painter) override;

protected:
    Vec2 Measure(float) override { return {200, 40}; }

private:
    Clock* _clock = nullptr;
    float _seen = 0, _waits = 0;
};
