#include "engine/draw/Atlas.h"

void Atlas::BeginPage(bool isLarge) {
    static int last = 0;
    _pages.push_back({last++, isLarge, {}});
}

std::vector<int> Atlas::Pages() const {
    std::vector<int> numbers;
    for (const Page& page : _pages) numbers.push_back(page.number);
    return numbers;
}

size_t Atlas::PagesForSmall() const { return size_t(std::ranges::count(_pages, false, &Page::isLarge)); }

Place Atlas::Add(int pictureWidth, int pictureHeight, bool isLarge, bool isTight) {
    constexpr int gap = 1;
    const int width = pictureWidth + 2 * gap, height = pictureHeight + 2 * gap;
    if (pictureWidth <= 0 || pictureHeight <= 0 || width > Side || height > Side - 4) return {};

    // the lowest shelf that wastes little, else a new one, else any that has room
    Page* page = nullptr;
    Shelf* shelf = nullptr;
    const auto find = [&](int most) {
        for (Page& open : _pages) {
            if (open.isLarge != isLarge) continue;
            for (Shelf& row : open.shelves)
                if (row.height >= height && row.height <= most && row.used + width <= Side &&
                    (!shelf || row.height < shelf->height))
                    page = &open, shelf = &row;
            if (shelf) return;
        }
    };
    find(isTight ? Side : height + height / 4 + 2);
    if (!shelf) {
        for (Page& open : _pages)
            if (!page && open.isLarge == isLarge && open.bottom + height <= Side) page = &open;
        if (!page) find(Side);
        if (!shelf) {
            if (!page) BeginPage(isLarge), page = &_pages.back();
            const int high = std::min(isTight ? height : height + height / 10, Side - page->bottom);
            shelf = &page->shelves.emplace_back(Shelf{page->bottom, high, 0});
            page->bottom += high;
        }
    }
    const int left = shelf->used + gap, top = shelf->top + gap;
    shelf->used += width;
    const auto at = [](int x, int y) { return Vec2{float(x) / Side, float(y) / Side}; };
    return {page->number, at(left, top), at(left + pictureWidth, top + pictureHeight)};
}
