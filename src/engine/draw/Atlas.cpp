#include "engine/draw/Atlas.h"

Place Atlas::Add(const Pixels& pixels) {
    constexpr int gap = 1;
    const int width = pixels.width + 2 * gap, height = pixels.height + 2 * gap;
    if (pixels.width <= 0 || pixels.height <= 0 || width > Side || height > Side - 4) return {};
    const auto fits = [&](Page& page) {
        if (page.x + width <= Side && page.top + std::max(page.rowHeight, height) <= Side) return true;
        if (page.top + page.rowHeight + height > Side) return false;
        page.top += page.rowHeight;
        page.x = page.rowHeight = 0;
        return true;
    };
    size_t index = 0;
    while (index < _pages.size() && !fits(_pages[index])) index++;
    if (index == _pages.size()) {
        Page& page = _pages.emplace_back();
        page.rgba.resize(size_t(Side) * Side);
        for (int y = 0; y < 3; y++) std::fill_n(page.rgba.begin() + y * Side, 3, 0xFFFFFFFFu);
        page.top = 4;
    }
    Page& page = _pages[index];
    const int left = page.x + gap, top = page.top + gap;
    for (int y = 0; y < pixels.height; y++)
        std::copy_n(pixels.rgba.begin() + long(y) * pixels.width, pixels.width,
                    page.rgba.begin() + long(top + y) * Side + left);
    page.x += width;
    page.rowHeight = std::max(page.rowHeight, height);
    page.changedFrom = std::min(page.changedFrom, top - gap);
    page.changedTo = std::max(page.changedTo, top + pixels.height + gap);
    const auto at = [](int x, int y) { return Vec2{float(x) / Side, float(y) / Side}; };
    return {int(index), at(left, top), at(left + pixels.width, top + pixels.height), pixels.width, pixels.height};
}
