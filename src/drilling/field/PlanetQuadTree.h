#pragma once
#include "drilling/field/QuadTreeBfs.h"
#include "drilling/field/ResourceView.h"

struct CurrencyViewConfig;
struct LayerData;
struct PlanetTypeViewData;
struct ResourceHealthData;

/// All stones of a level, by cells around the core. Only those near the ship have views and colliders; the others are
/// numbers. It also knows the way between them.
class PlanetQuadTree final : public IResourcesStorage, public IPathfinding {
public:
    struct Services {
        Container& scene;
        PoolService& pools;
        IVfxEvents& vfx;
        IResourceHarvestService& harvest;
        const CurrencyViewConfig& currencies;
        Random& random;
    };
    /// Camera mode 0 is the near one: it sees less.
    PlanetQuadTree(std::string stoneTemplate, const Services& services, int cameraMode);
    ~PlanetQuadTree();

    /// Places the rings, outermost first; `level` has one entry for each.
    void Init(const std::vector<ResourceHealthData>& level, const std::vector<LayerData>& layers,
              const PlanetTypeViewData& type);
    /// Shows what lies around the ship.
    void LoadAfterInit(Vec2 ship);
    /// Whenever the ship moves: stones come and go at the edge of the window.
    void UpdatePosition(Vec2 ship);
    /// The core is gone.
    void Hide();
    void Unload();
    size_t VisibleCount() const;
    size_t LivingCount() const;

    Resource* TransformToResource(const Object& hit) override;
    IHarvestResourceView* ResourceToView(const Resource& resource) override;

    void ReportResourceDead(const Resource& resource) override;
    Path GetPath(Vec2 from) override { return _cells->GetPath(from); }
    double GetDistanceToShip(Vec2, const Path& path) override { return path.GetLength(); }
    bool IsInBlockedTile(Vec2 place) override { return _cells->IsInBlockedTile(place); }
    Vec2 GetRandomNeighbourCellPosition(Vec2 place) override { return _cells->GetPathToNeighbourPoint(place); }

private:
    struct Stone : ::Resource {
        Colour colour;
        Ref<ResourceView> view;
        int nextInCell = -1;
    };
    bool IsInWindow(Cell cell, Cell middle) const;
    void Show(Cell cell);
    void Drop(Cell cell);
    template <class F>
    void ForCells(Cell middle, F f);

    std::string _template;
    Services _services;
    int _reach;  // of the window, in cells
    std::vector<Stone> _stones;
    std::vector<int> _tree;  // the first stone of each cell, or −1
    std::unique_ptr<QuadTreeBfs> _cells;
    Cell _last;
};
