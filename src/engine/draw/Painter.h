#pragma once
#include "engine/core/Maths.h"

/// One picture of assets/art, by its file name without ending. Cheap to copy; nothing is loaded before it is drawn.
class Picture {
public:
    Picture() = default;
    /// A missing file is logged once and drawn as nothing.
    static Picture Find(std::string_view name);
    explicit operator bool() const { return _id != 0; }
    bool operator==(const Picture&) const = default;
    std::string_view Name() const;
    /// As drawn by its author; the shape to keep when only one length is known.
    Vec2 Size() const;
    /// Widths of left, top, right and bottom edges that keep their shape when it is stretched; all 0 for most.
    std::array<float, 4> Borders() const;
    /// The same without its colours.
    Picture Grey() const;
    int Id() const { return _id; }

private:
    explicit Picture(int id) : _id(id) {}
    int _id = 0;
};

/// How a text looks. Sizes are those of the canvas it is drawn on.
struct TextStyle {
    float size = 34;
    bool isBold = false;
    Colour colour{1, 0.957f, 0.878f};
    float outline = 0;  // width of an ink outline, in parts of the size
    bool hasShadow = false;
    float lineHeight = 1.28f;
    float align = 0;  // 0 left, 0.5 middle, 1 right
    bool operator==(const TextStyle&) const = default;
};

/// A text set in lines: letters with places, colours, links. Made once, drawn in every frame.
class TextLayout {
public:
    /// Width 0: one line, as long as it needs. `isRich` reads the marks <b> <colour=#RRGGBB> <size=120%> <link=id>
    /// <style=name> (text-styles.json) <nobr> <br>; any </…> ends the last one. A text that other players wrote is
    /// never rich.
    static std::shared_ptr<const TextLayout> Make(std::string_view text, const TextStyle& style, float width = 0,
                                                  bool isRich = false);
    /// Shrinks down to 80 %, then wraps, so that it fits this width; never cuts. A long word shrinks to half its size
    /// before it breaks.
    static std::shared_ptr<const TextLayout> Fit(std::string_view text, const TextStyle& style, float width,
                                                 bool isRich = false);
    virtual ~TextLayout() = default;
    virtual Vec2 Size() const = 0;
    virtual int LineCount() const = 0;
    virtual bool BreaksWord() const = 0;
    /// The id of the link at a point of the layout, or empty.
    virtual std::string LinkAt(Vec2 point) const = 0;
    /// Where the cursor stands before this letter (for text input).
    virtual Vec2 CursorAt(size_t letter) const = 0;
    /// Letters that no font of the game covers.
    virtual const std::string& MissingLetters() const = 0;
};

/// The whole picture, seen in a mirror: a piece to draw. (A transform that mirrors would leave it upright.)
constexpr Rect Mirrored(bool leftToRight, bool topToBottom = false) {
    return {leftToRight ? 1.0f : 0, topToBottom ? 1.0f : 0, leftToRight ? -1.0f : 1, topToBottom ? -1.0f : 1};
}

struct Vertex {
    Vec2 place;  // in the current transform
    Colour colour;
    Vec2 picture;  // 0,0 top left … 1,1 bottom right of the picture
};

/// Draws with the few means that all screens use: pictures, tint, alpha, light, nine pieces, rectangular clips.
/// What is called first lies below. All places go through the current transform; y points down on a canvas and up in
/// the world, and pictures stand upright in both.
class Painter {
public:
    virtual ~Painter() = default;

    /// From the drawn thing's own coordinates to device pixels.
    virtual void SetTransform(const Transform& toScreen) = 0;
    virtual const Transform& CurrentTransform() const = 0;
    /// Device pixels for one unit when nothing moves. What grows out of nothing is sharp at this size at once.
    virtual void SetRest(float pixelsPerUnit) = 0;
    /// Asked in each frame: it will be drawn one day, up to this wide, and no frame shall wait for it then.
    virtual void Prepare(Picture picture, float width) = 0;
    /// Multiplies everything drawn until it is popped.
    virtual void PushTint(Colour tint) = 0;
    virtual void PopTint() = 0;
    /// A rectangle of the current transform; clips lie within one another. Turned transforms clip by their bounds.
    virtual void PushClip(const Rect& rect) = 0;
    virtual void PopClip() = 0;

    /// `isLight` adds the picture to what lies below it.
    virtual void Draw(Picture picture, const Rect& to, Colour tint = {}, bool isLight = false) = 0;
    /// A piece of the picture (0 … 1 on both sides).
    virtual void DrawPiece(Picture picture, const Rect& to, const Rect& piece, Colour tint = {},
                           bool isLight = false) = 0;
    /// Keeps the borders and stretches the middle; pieces lie on whole device pixels.
    virtual void DrawNine(Picture picture, const Rect& to, Colour tint = {}, bool isLight = false) = 0;
    /// Triangles, three corners each; no picture gives plain colour.
    virtual void DrawTriangles(std::span<const Vertex> corners, Picture picture = {}, bool isLight = false) = 0;
    /// At its top left corner. `tint` multiplies the letters' own colours. Of a text that is being typed only the first
    /// `letters` are there.
    virtual void Draw(const TextLayout& text, Vec2 at, Colour tint = {}, size_t letters = SIZE_MAX) = 0;

    void Fill(const Rect& rect, Colour colour) { Fill(rect, colour, colour); }
    /// From top to bottom.
    void Fill(const Rect& rect, Colour top, Colour bottom) {
        const Vertex a{{rect.x, rect.y}, top, {}}, b{{rect.Right(), rect.y}, top, {}};
        const Vertex c{{rect.Right(), rect.Bottom()}, bottom, {}}, d{{rect.x, rect.Bottom()}, bottom, {}};
        const Vertex corners[]{a, b, c, a, c, d};
        DrawTriangles(corners);
    }
};
