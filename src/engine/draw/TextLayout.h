#pragma once
#include "engine/draw/Painter.h"

/// The letters of a layout, for who draws them.
struct SetLetter {
    char32_t letter;
    Vec2 pen;  // on the base line, y down
    float size;
    Colour colour;
    bool isBold, hasOwnColour;
    size_t number;  // in the text, with its spaces
};
class SetText : public TextLayout {
public:
    Vec2 Size() const override { return size; }
    int LineCount() const override { return lines; }
    bool BreaksWord() const override { return breaksWord; }
    std::string LinkAt(Vec2 point) const override;
    Vec2 CursorAt(size_t letter) const override;
    const std::string& MissingLetters() const override { return missing; }

    struct Link {
        std::string id;
        Rect area;
    };
    TextStyle style;
    std::vector<SetLetter> letters;
    std::vector<Vec2> cursors;
    std::vector<Link> links;
    std::string missing;
    Vec2 size;
    int lines = 0;
    bool breaksWord = false;
};
