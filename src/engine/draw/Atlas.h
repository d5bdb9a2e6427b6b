#pragma once
#include "engine/draw/Pictures.h"

/// Where a raster lies: a page, and its corners there from 0 to 1.
struct Place {
    int page = -1;
    Vec2 from, to;
    explicit operator bool() const { return page >= 0; }
};

/// Square pages shared by pictures and letters, so that a whole screen is drawn with few textures. Each page begins
/// with white pixels for plain colour.
class Atlas {
public:
    static constexpr int Side = 2048;
    struct Page {
        std::vector<uint32_t> rgba;
        struct Shelf {
            int top, height, used;
        };
        std::vector<Shelf> shelves;
        int bottom = 0;                         // of the last shelf
        int changedFrom = Side, changedTo = 0;  // rows that are not on the screen's side yet
    };

    /// With a clear border of one pixel around it. Nothing for what is larger than a page.
    Place Add(const Pixels& pixels);
    /// The same raster out of another atlas. It fills every gap of the last page, or of a further one: for things that
    /// come by their height, the highest first.
    Place Take(const Atlas& from, const Place& place);
    void BeginPage() { AddPage(); }
    /// At least the white pixels.
    void NeedPage() {
        if (_pages.empty()) AddPage();
    }
    std::vector<Page>& Pages() { return _pages; }
    const std::vector<Page>& Pages() const { return _pages; }
    static constexpr Vec2 White{1.5f / Side, 1.5f / Side};

private:
    void AddPage();
    Place Add(const uint32_t* rgba, int stride, int width, int height, bool isTight);
    std::vector<Page> _pages;
};
