#pragma once
#include <bitset>

#include "engine/core/Maths.h"

/// Where a raster lies: a page, and its corners there from 0 to 1.
struct Place {
    int page = -1;
    Vec2 from, to;
    explicit operator bool() const { return page >= 0; }
};

/// Finds room on square pages that pictures and letters share. One holds more than twice of what stands on a phone's
/// screen: whoever gives back what is no longer drawn stays on that one, and a single call draws the whole screen.
/// Each page begins with white pixels for plain colour.
class Atlas {
public:
    static constexpr int Side = 4096;
    static constexpr Vec2 White{1.5f / Side, 1.5f / Side};
    Atlas() { BeginPage(); }
    /// With a border of one pixel around it. Nothing where no room is left. Small things fill the upper half of the first
    /// page, large ones the lower, so that neither breaks up the other's room; `isAnywhere` looks beyond.
    Place Add(int width, int height, bool isAnywhere = false);
    void Free(const Place& place);
    void BeginPage();
    void EndPage() { _pages.pop_back(); }
    size_t PageCount() const { return _pages.size(); }

private:
    static constexpr int Cell = 16, Cells = Side / Cell;
    using Row = std::bitset<Cells>;
    using Page = std::array<Row, Cells>;  // true: taken
    static int FindRun(const Page& page, int top, int across, int down);
    std::vector<Page> _pages;
};
