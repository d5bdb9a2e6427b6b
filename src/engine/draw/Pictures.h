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

/// The pixels of a picture at some size, colours multiplied by alpha. Safe on any thread.
struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> rgba;
};
Pixels Rasterise(const PictureFacts& picture, int width, int height);
