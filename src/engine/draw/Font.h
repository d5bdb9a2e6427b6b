#pragma once
#include "engine/draw/Pictures.h"

/// The game's two faces. Lengths are parts of the size, so that one layout serves every phone.
namespace Fonts {
/// Width of a letter with the space behind it. Missing letters take that of a box.
float Advance(char32_t letter, bool isBold);
float Kerning(char32_t left, char32_t right, bool isBold);
bool Has(char32_t letter, bool isBold);

/// A letter's white shape. `outline` is the width of its stroke in pixels; 0 fills it.
struct Glyph {
    Pixels pixels;
    Vec2 offset;  // from the pen to the top left corner, y down
};
Glyph Draw(char32_t letter, bool isBold, float size, float outline);
}  // namespace Fonts
