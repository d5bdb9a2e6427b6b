#pragma once
#include "combat/enemies/Pathfinding.h"

class Random;

struct Cell {
    int x = 0, y = 0;
    bool operator==(const Cell&) const = default;
};

/// Which cells of the planet stones still block, and the way to the ship through those that are free. Distances grow
/// outwards from the ship and are counted anew only when somebody asks after something changed, as far as he asks.
class QuadTreeBfs {
public:
    /// A square of cells around the core.
    QuadTreeBfs(int size, float cellSize, Random& random);

    int Size() const { return _size; }
    bool Contains(Cell cell) const { return cell.x >= 0 && cell.y >= 0 && cell.x < _size && cell.y < _size; }
    int IndexOf(Cell cell) const { return cell.x * _size + cell.y; }
    /// A place halfway between two cells belongs to the even one.
    Cell CellOf(Vec2 place) const;
    Vec2 PlaceOf(Cell cell) const { return Vec2{float(cell.x - _centre), float(cell.y - _centre)} * _cellSize; }

    /// A stone blocks the cells whose middles lie within its radius.
    void CountResource(Vec2 position, float radius);
    void RemoveResource(Vec2 position, float radius);
    /// The ship's own cell is always free.
    void SetPosition(Cell ship);

    Path GetPath(Vec2 from);
    bool IsInBlockedTile(Vec2 place) const { return !IsFree(CellOf(place)); }
    Vec2 GetPathToNeighbourPoint(Vec2 place);

private:
    /// Around the square lie blocked cells, so that a neighbour is always there.
    int At(Cell cell) const { return (cell.x + 1) * _stride + cell.y + 1; }
    bool IsFree(Cell cell) const { return Contains(cell) && _blocked[size_t(At(cell))] == 0; }
    /// Free, or at least one of its stones is gone.
    bool IsOpened(Cell cell) const;
    /// To a neighbour; no squeezing between two whole stones.
    bool CanStep(Cell from, Cell way) const;
    int DistanceAt(Cell cell) const { return Contains(cell) ? _distance[size_t(At(cell))] : 0; }
    template <class F>
    void ForCellsWithin(Vec2 position, float radius, F f);
    /// Counts on from the ship, as far as that cell: all that lie nearer are known then.
    void Spread(Cell until);

    int _size, _centre;
    float _cellSize;
    int _stride;
    Random& _random;
    std::vector<int> _blocked, _blockedAtFirst;
    std::vector<int> _distance;  // 1 at the ship, 0 where no way leads
    std::vector<int> _queue;
    size_t _next = 0;  // of the queue
    Cell _ship;
    bool _isDirty = true;
};
