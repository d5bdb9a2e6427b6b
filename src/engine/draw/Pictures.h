#pragma once
#include "engine/draw/Painter.h"

/// What assets/look.json and the picture files say of a picture.
struct PictureFacts {
    std::string name;
    Vec2 size;
    std::array<float, 4> borders{};
    bool isLight = false;  // soft enough to be drawn small and enlarged
    bool isGrey = false;
    int grey = 0;  // the same picture without its colours, once somebody asked
};
const PictureFacts& FactsOf(Picture picture);
/// All that anybody has shown since the program began.
std::vector<std::string_view> PicturesShown();

/// Colours are multiplied by alpha. A clear border of one pixel lies around them.
struct Pixels {
    Pixels() = default;
    Pixels(int wide, int high) : width(wide), height(high), rgba(size_t(wide + 2) * size_t(high + 2)) {}
    uint32_t* Row(int y) { return rgba.data() + size_t(y + 1) * size_t(width + 2) + 1; }
    int width = 0, height = 0;
    std::vector<uint32_t> rgba;
};
/// A picture at some size. Safe on any thread.
Pixels Rasterise(const PictureFacts& picture, int width, int height);
