#pragma once
#include "engine/draw/Pictures.h"

/// Where a raster lies: a page, and its corners there from 0 to 1.
struct Place {
    int page = -1;
    Vec2 from, to;
    int width = 0, height = 0;
    explicit operator bool() const { return page >= 0; }
};

/// Square pages shared by pictures and letters, so that a whole screen is drawn with few textures. Each page begins
/// with white pixels for plain colour.
class Atlas {
public:
    static constexpr int Side = 2048;
    struct Page {
        std::vector<uint32_t> rgba;
        int top = 0, x = 0, rowHeight = 0;  // the row that is being filled
        int changedFrom = Side, changedTo = 0;
        bool isNew = true;
    };

    /// With a clear border of one pixel around it. Nothing for what is larger than a page.
    Place Add(const Pixels& pixels);
    std::vector<Page>& Pages() { return _pages; }
    /// Everything is rasterised anew where it is next drawn.
    void Clear() { _pages.clear(); }
    static constexpr Vec2 White{1.5f / Side, 1.5f / Side};

private:
    std::vector<Page> _pages;
};
