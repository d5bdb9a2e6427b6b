#include "drilling/field/PlanetQuadTree.h"

#include "economy/rewards/CurrencyViews.h"
#include "engine/core/Random.h"
#include "planets/data/PlanetData.h"

namespace {
constexpr float CellSize = 1;
constexpr int MarginInCells = 40;  // room around the planet in which enemies still find their way
constexpr double Displacement = 0.05;
constexpr float BlockingRadius = 0.8f;
constexpr int NearReach = 18, FarReach = 24;
}  // namespace

PlanetQuadTree::PlanetQuadTree(std::string stoneTemplate, const Services& services, int cameraMode)
    : _template(std::move(stoneTemplate)), _services(services), _reach(cameraMode == 0 ? NearReach : FarReach) {}
PlanetQuadTree::~PlanetQuadTree() = default;

void PlanetQuadTree::Init(const std::vector<ResourceHealthData>& level, const std::vector<LayerData>& layers,
                          const PlanetTypeViewData& type) {
    const float radius = layers.empty() ? 0 : layers[0].Radius;
    _cells = std::make_unique<QuadTreeBfs>(MarginInCells + int(2 * radius / CellSize) + 2, CellSize, _services.random);
    _tree.assign(size_t(_cells->Size() * _cells->Size()), -1);
    // the planet's kind only breathes on its stones: a mineral is known by its colour
    const Colour breath = Lerp(Colour{}, type.PlanetTypeMaterial, 0.15f);
    size_t count = 0;
    for (const LayerData& layer : layers) count += size_t(std::max(0, layer.ResourceAmount));
    _stones.reserve(count);  // views point at them

    for (size_t ring = 0; ring < std::min(layers.size(), level.size()); ring++) {
        const LayerData& layer = layers[ring];
        const ResourceHealthData& health = level[ring];
        const CurrencyViewData* view = _services.currencies.GetCurrencyViewData(NameOf(layer.Type));
        const Colour colour = ((view ? view->Color : Colour{}) * breath).WithAlpha(layer.Alpha);
        for (int i = 0; i < layer.ResourceAmount; i++) {
            const Vec2 moved{float(_services.random.Range(-Displacement, Displacement)),
                             float(_services.random.Range(-Displacement, Displacement))};
            const Vec2 place = Direction(float(i) * 360 / float(layer.ResourceAmount)) * layer.Radius + moved;
            _cells->CountResource(place, BlockingRadius);
            _services.harvest.IncreaseResourceCount(layer.Type, health.ResourceAmount);
            int& first = _tree[size_t(_cells->IndexOf(_cells->CellOf(place)))];
            _stones.push_back({{layer.Type, health.ResourceHealth, health.ResourceAmount, health.MinDamageMultiplier,
                                int(ring), place},
                               colour,
                               {},
                               std::exchange(first, int(_stones.size()))});
        }
    }
}

template <class F>
void PlanetQuadTree::ForCells(Cell middle, F f) {
    const auto least = [&](int at) { return std::max(0, at - _reach); };
    const auto most = [&](int at) { return std::min(_cells->Size() - 1, at + _reach); };
    for (int x = least(middle.x); x <= most(middle.x); x++)
        for (int y = least(middle.y); y <= most(middle.y); y++) f(Cell{x, y});
}
bool PlanetQuadTree::IsInWindow(Cell cell, Cell middle) const {
    return std::abs(cell.x - middle.x) <= _reach && std::abs(cell.y - middle.y) <= _reach;
}

void PlanetQuadTree::LoadAfterInit(Vec2 ship) {
    _last = _cells->CellOf(ship);
    _cells->SetPosition(_last);
    ForCells(_last, [&](Cell cell) { Show(cell); });
}

void PlanetQuadTree::UpdatePosition(Vec2 ship) {
    const Cell now = _cells->CellOf(ship);
    if (now == _last) return;
    _cells->SetPosition(now);
    ForCells(now, [&](Cell cell) {
        if (!IsInWindow(cell, _last)) Show(cell);
    });
    ForCells(_last, [&](Cell cell) {
        if (!IsInWindow(cell, now)) Drop(cell);
    });
    _last = now;
}

void PlanetQuadTree::Show(Cell cell) {
    for (int i = _tree[size_t(_cells->IndexOf(cell))]; i >= 0; i = _stones[size_t(i)].nextInCell) {
        Stone& stone = _stones[size_t(i)];
        if (stone.IsDead()) continue;
        auto* view = _services.pools.GetObjectFromPool<ResourceView>(_template, _services.scene);
        if (!view) return;
        Object& object = view->Owner();
        object.SetPosition(stone.Position);
        object.SetRotation((-stone.Position).Angle() - 90);  // its bright top looks at the core
        stone.view = view;
        view->Init(stone, stone.colour, _services.vfx);
    }
}

void PlanetQuadTree::Drop(Cell cell) {
    for (int i = _tree[size_t(_cells->IndexOf(cell))]; i >= 0; i = _stones[size_t(i)].nextInCell) {
        Stone& stone = _stones[size_t(i)];
        if (IHarvestResourceView* view = ResourceToView(stone)) view->Unload();
        stone.view = {};
    }
}

void PlanetQuadTree::Hide() {
    for (Stone& stone : _stones)
        if (IHarvestResourceView* view = ResourceToView(stone)) view->Hide();
}
void PlanetQuadTree::Unload() {
    for (Stone& stone : _stones) {
        if (IHarvestResourceView* view = ResourceToView(stone)) view->Unload();
        stone.view = {};
    }
}
size_t PlanetQuadTree::VisibleCount() const {
    return size_t(std::count_if(_stones.begin(), _stones.end(), [](const Stone& stone) {
        const ResourceView* view = stone.view.Get();
        return view && view->GetResource() == &stone;
    }));
}

size_t PlanetQuadTree::LivingCount() const {
    return size_t(std::count_if(_stones.begin(), _stones.end(), [](const Stone& stone) { return !stone.IsDead(); }));
}

Resource* PlanetQuadTree::TransformToResource(const Object& hit) {
    const auto* view = hit.Get<ResourceView>();
    return view ? view->GetResource() : nullptr;
}
IHarvestResourceView* PlanetQuadTree::ResourceToView(const Resource& resource) {
    const auto& stone = static_cast<const Stone&>(resource);
    // a broken stone's view may show another one by now
    ResourceView* view = stone.view.Get();
    return view && view->GetResource() == &resource ? view : nullptr;
}
void PlanetQuadTree::ReportResourceDead(const Resource& resource) {
    _cells->RemoveResource(resource.Position, BlockingRadius);
}
