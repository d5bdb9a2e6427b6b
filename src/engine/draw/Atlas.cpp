#include "engine/draw/Atlas.h"

namespace {
constexpr int LargeArea = 300;  // cells
}

void Atlas::BeginPage() { _pages.emplace_back()[0].set(0); }

Place Atlas::Add(int width, int height) {
    const auto cells = [](int pixels) { return (pixels + 2 + Cell - 1) / Cell; };
    const int across = cells(width), down = cells(height);
    if (width <= 0 || height <= 0 || across > Cells) return {};
    // small ones gather at the top, large ones at the bottom: neither breaks up the other's room
    const bool isLarge = across * down > LargeArea;
    for (size_t page = 0; page < _pages.size(); page++)
        for (int i = 0; i + down <= Cells; i++) {
            const int top = isLarge ? Cells - down - i : i;
            Row taken;
            for (int row = top; row < top + down; row++) taken |= _pages[page][size_t(row)];
            Row begins = ~taken;  // runs of free cells, first one long, then longer
            for (int length = 1; length < across && begins.any();) {
                const int more = std::min(length, across - length);
                begins &= begins >> size_t(more);
                length += more;
            }
            if (begins.none()) continue;
            int left = 0;
            while (!begins[size_t(left)]) left++;
            for (int row = top; row < top + down; row++)
                for (int column = left; column < left + across; column++) _pages[page][size_t(row)].set(size_t(column));
            const Vec2 from{float(left * Cell + 1), float(top * Cell + 1)};
            return {int(page), from / Side, (from + Vec2{float(width), float(height)}) / Side};
        }
    return {};
}

void Atlas::Free(const Place& place) {
    const auto first = [](float side) { return size_t(side * Cells); };
    const auto last = [](float side) { return size_t(side * Cells - 0.001f); };
    // the border belongs to it
    constexpr float border = 1.0f / Side;
    for (size_t row = first(place.from.y); row <= last(place.to.y + border); row++)
        for (size_t column = first(place.from.x); column <= last(place.to.x + border); column++)
            _pages[size_t(place.page)][row].reset(column);
}
