#pragma once
#include "engine/core/Maths.h"

/// Where a raster lies: a page, and its corners there from 0 to 1.
struct Place {
    int page = -1;
    Vec2 from, to;
    explicit operator bool() const { return page >= 0; }
};

/// Finds room on square pages that pictures and letters share. What is small stands all over a screen and has pages of
/// its own: mostly one, and then few textures draw the whole screen. Each page begins with white pixels for plain colour.
class Atlas {
public:
    static constexpr int Side = 2048;
    static constexpr Vec2 White{1.5f / Side, 1.5f / Side};
    /// With a border of one pixel around it. Nothing for what is larger than a page. `isTight`: things come by their
    /// height, the highest first, and fill every gap.
    Place Add(int width, int height, bool isLarge, bool isTight = false);
    void BeginPage(bool isLarge);
    /// Their numbers are never given twice.
    std::vector<int> Pages() const;
    size_t PagesForSmall() const;

private:
    struct Shelf {
        int top, height, used;
    };
    struct Page {
        int number;
        bool isLarge;
        std::vector<Shelf> shelves;
        int bottom = 4;  // of the last shelf; the white pixels lie above the first
    };
    std::vector<Page> _pages;
};
