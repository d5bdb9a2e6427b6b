#pragma once
#include "engine/core/Maths.h"

class Resource;

/// The way to the ship: places to fly through, nearest first. A single point means that there is none.
struct Path {
    std::vector<Vec2> Points;
    /// The follower asks anew in each frame.
    bool RecalculateEveryFrame = false;
    double GetLength() const {
        double length = 0;
        for (size_t i = 1; i < Points.size(); i++) length += double(Distance(Points[i - 1], Points[i]));
        return length;
    }
};

/// How enemies find the ship.
class IPathfinding {
public:
    virtual ~IPathfinding() = default;
    /// For fights with stones: its cells open.
    virtual void ReportResourceDead(const Resource&) {}
    virtual Path GetPath(Vec2 from) = 0;
    virtual double GetDistanceToShip(Vec2 from, const Path& path) = 0;
    /// A stone fills the place.
    virtual bool IsInBlockedTile(Vec2 place) = 0;
    /// Somewhere free beside it, or the place itself.
    virtual Vec2 GetRandomNeighbourCellPosition(Vec2 place) = 0;
};
