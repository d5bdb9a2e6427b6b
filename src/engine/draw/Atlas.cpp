#include "engine/draw/Atlas.h"

void Atlas::AddPage() {
    Page& page = _pages.emplace_back();
    page.rgba.resize(size_t(Side) * Side);
    for (int y = 0; y < 3; y++) std::fill_n(page.rgba.begin() + y * Side, 3, 0xFFFFFFFFu);
    page.bottom = 4;
    page.changedFrom = 0;
    page.changedTo = 4;
}

Place Atlas::Add(const Pixels& pixels) {
    return Add(pixels.rgba.data(), pixels.width, pixels.width, pixels.height, false);
}

Place Atlas::Take(const Atlas& from, const Place& place) {
    const int left = int(std::lround(place.from.x * Side)), top = int(std::lround(place.from.y * Side));
    const int right = int(std::lround(place.to.x * Side)), bottom = int(std::lround(place.to.y * Side));
    return Add(from._pages[size_t(place.page)].rgba.data() + long(top) * Side + left, Side, right - left, bottom - top,
               true);
}

Place Atlas::Add(const uint32_t* rgba, int stride, int pictureWidth, int pictureHeight, bool isTight) {
    constexpr int gap = 1;
    const int width = pictureWidth + 2 * gap, height = pictureHeight + 2 * gap;
    if (pictureWidth <= 0 || pictureHeight <= 0 || width > Side || height > Side - 4) return {};

    // the lowest shelf that wastes little, else a new one, else any that has room
    const size_t first = isTight && !_pages.empty() ? _pages.size() - 1 : 0;
    size_t index = first;
    Page::Shelf* shelf = nullptr;
    const auto find = [&](int most) {
        for (index = first; index < _pages.size(); index++) {
            for (Page::Shelf& open : _pages[index].shelves)
                if (open.height >= height && open.height <= most && open.used + width <= Side &&
                    (!shelf || open.height < shelf->height))
                    shelf = &open;
            if (shelf) return;
        }
    };
    find(isTight ? Side : height + height / 4 + 2);
    if (!shelf) {
        for (index = first; index < _pages.size() && _pages[index].bottom + height > Side;) index++;
        if (index == _pages.size()) {
            find(Side);
            if (!shelf) AddPage();
        }
        if (!shelf) {
            Page& page = _pages[index];
            const int high = std::min(isTight ? height : height + height / 10, Side - page.bottom);
            shelf = &page.shelves.emplace_back(Page::Shelf{page.bottom, high, 0});
            page.bottom += high;
        }
    }
    Page& page = _pages[index];
    const int left = shelf->used + gap, top = shelf->top + gap;
    shelf->used += width;
    for (int y = 0; y < pictureHeight; y++)
        std::copy_n(rgba + long(y) * stride, pictureWidth, page.rgba.begin() + long(top + y) * Side + left);
    page.changedFrom = std::min(page.changedFrom, top - gap);
    page.changedTo = std::max(page.changedTo, top + pictureHeight + gap);
    const auto at = [](int x, int y) { return Vec2{float(x) / Side, float(y) / Side}; };
    return {int(index), at(left, top), at(left + pictureWidth, top + pictureHeight)};
}
