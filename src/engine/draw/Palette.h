#pragma once
#include "engine/core/Maths.h"

/// The colours that mean the same everywhere. Layouts have them from assets/look.json.
namespace Palette {
constexpr Colour Ember = Colour::Hex(0xFFB23D),  // go, power, time left
    Ion = Colour::Hex(0x4FD1FF),                 // energy, hints
    Gain = Colour::Hex(0x08E08C),                // also what is done
    Loss = Colour::Hex(0xFF5A5F),                // also danger
    Ink = Colour::Hex(0x050A14),                 // outlines, shadows
    Gold = Colour::Hex(0xFFC857),                // what is chosen or reached
    Locked = Colour::Hex(0x5A6C82),              // darkens what it multiplies
    Cream = Colour::Hex(0xFFF4E0),               // plain text
    TextLoss = Colour::Hex(0xFF8A7A),            // numbers that fall or are too small, prices out of reach
    TextMuted = Colour::Hex(0x7FA6CC), TextOnGold = Colour::Hex(0x3A1600), TextOnGreen = Colour::Hex(0x00301F);
}  // namespace Palette
