#include "engine/physics/Physics.h"

#include <box2d/b2_distance.h>
#include <box2d/box2d.h>

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

namespace {
b2Vec2 To(Vec2 v) { return {v.x, v.y}; }
Vec2 From(const b2Vec2& v) { return {v.x, v.y}; }
Collider& ColliderOf(b2Fixture* fixture) { return *reinterpret_cast<Collider*>(fixture->GetUserData().pointer); }

struct LayerTable {
    std::vector<std::string> names;
    uint32_t touches[32];
    LayerTable() {
        std::fill(std::begin(touches), std::end(touches), Layers::All);
        const auto text = Files::Read(Assets::Path("config/PhysicsLayers.json"));
        if (!text) return;
        try {
            const Json json = Json::Parse(*text);
            for (const JsonMember& layer : json.Members()) names.push_back(layer.key);
            std::fill(std::begin(touches), std::end(touches), 0u);
            for (size_t i = 0; i < names.size() && i < 32; i++)
                for (const Json& other : json.Members()[i].value.Items()) {
                    const auto at = std::find(names.begin(), names.end(), other.AsText());
                    if (at == names.end()) throw DataError("no layer \"" + other.AsText() + "\"");
                    const size_t k = size_t(at - names.begin());
                    touches[i] |= 1u << k;
                    touches[k] |= 1u << i;
                }
        } catch (...) {
            LogCurrentError("[Physics] config/PhysicsLayers.json");
        }
    }
};
const LayerTable& TheLayers() {
    static const LayerTable table;
    return table;
}
}  // namespace

int Layers::Find(std::string_view name) {
    const auto& names = TheLayers().names;
    const auto found = std::find(names.begin(), names.end(), name);
    return found == names.end() ? -1 : int(found - names.begin());
}
uint32_t Layers::Mask(std::initializer_list<std::string_view> names) {
    uint32_t mask = 0;
    for (const auto name : names) {
        const int layer = Find(name);
        if (layer < 0) throw std::invalid_argument(Format("there is no layer \"{0}\"", {name}));
        mask |= 1u << layer;
    }
    return mask;
}
bool Layers::Touch(int a, int b) { return TheLayers().touches[a & 31] >> (b & 31) & 1; }

// ---- the world

struct Physics::State final : b2ContactListener, b2ContactFilter {
    enum class Kind : uint8_t { Enter, Exit };
    struct Note {
        Ref<Collider> a, b;
        Vec2 point, normal;
        Kind kind;
    };
    struct Pair {
        Ref<Collider> a, b;
        b2Contact* contact;
        bool isNew;
    };

    b2World world{b2Vec2(0, 0)};
    std::vector<Body*> moving;
    std::vector<Note> notes;
    std::vector<Pair> pairs;  // touching now, of which at least one side is heard each step
    bool isShownBetween = false;

    State() {
        world.SetAllowSleeping(false);
        world.SetContinuousPhysics(false);
        world.SetContactListener(this);
        world.SetContactFilter(this);
    }

    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override {
        return Layers::Touch(ColliderOf(a)._layer, ColliderOf(b)._layer);
    }
    static void Where(b2Contact* contact, Vec2& point, Vec2& normal) {
        if (contact->GetManifold()->pointCount > 0) {
            b2WorldManifold manifold;
            contact->GetWorldManifold(&manifold);
            point = From(manifold.points[0]);
            normal = From(manifold.normal) * -1;  // towards the first one
            return;
        }
        // triggers have no manifold: the way between the two shapes serves
        const Collider &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
        const Vec2 from = b.Bounds().Centre(), to = a.Bounds().Centre();
        point = b.ClosestPoint(to);
        normal = (to - from).Unit();
    }
    static bool IsHeard(const Collider::Event& event) { return event && event->IsHeard(); }
    void BeginContact(b2Contact* contact) override {
        Collider &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
        if (IsHeard(a._entered) || IsHeard(b._entered)) {
            Note note{a, b, {}, {}, Kind::Enter};
            Where(contact, note.point, note.normal);
            notes.push_back(note);
        }
        if (a._stayed || b._stayed) pairs.push_back({a, b, contact, true});
    }
    void EndContact(b2Contact* contact) override {
        Collider &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
        if (IsHeard(a._left) || IsHeard(b._left)) notes.push_back({a, b, {}, {}, Kind::Exit});
        if (a._stayed || b._stayed) std::erase_if(pairs, [&](const Pair& pair) { return pair.contact == contact; });
    }

    static void Tell(Collider::Event Collider::* event, const Ref<Collider>& a, const Ref<Collider>& b, Vec2 point,
                     Vec2 normal) {
        // each handler may end either of them
        const auto both = [&] { return a && b && a->IsActive() && b->IsActive(); };
        if (both() && (*a).*event) ((*a).*event)->Raise({a.Get(), b.Get(), point, normal});
        if (both() && (*b).*event) ((*b).*event)->Raise({b.Get(), a.Get(), point, normal * -1});
    }
    void Deliver() {
        const auto heard = std::exchange(notes, {});
        for (const Note& note : heard)
            if (note.kind == Kind::Enter)
                Tell(&Collider::_entered, note.a, note.b, note.point, note.normal);
            else if (note.a && note.b)
                Tell(&Collider::_left, note.a, note.b, note.point, note.normal);
        struct Stay {
            Ref<Collider> a, b;
            Vec2 point, normal;
        };
        static std::vector<Stay> stays;  // handlers may end contacts, and with them the pairs
        stays.clear();
        for (Pair& pair : pairs) {
            if (std::exchange(pair.isNew, false)) continue;
            Stay stay{pair.a, pair.b, {}, {}};
            Where(pair.contact, stay.point, stay.normal);
            stays.push_back(stay);
        }
        for (size_t i = 0; i < stays.size(); i++) {
            const Stay stay = stays[i];
            Tell(&Collider::_stayed, stay.a, stay.b, stay.point, stay.normal);
        }
    }
};

Physics::Physics(World& world) : _world(world), _state(std::make_unique<State>()) {}
Physics::~Physics() = default;
int Physics::BodyCount() const { return _state->world.GetBodyCount(); }

void Physics::Place(Object& object) {
    const auto place = [](b2Body& body, Vec2 at, float degrees) {
        body.SetTransform(To(at), degrees * DegreesToRadians);
    };
    for (const auto& component : object.Components()) {
        if (auto* body = dynamic_cast<Body*>(component.get()); body && body->_body) {
            const Vec2 at = object.WorldPosition();
            const float turn = object.WorldRotation();
            body->_before = body->_now = at;
            body->_turnBefore = body->_turnNow = turn;
            place(*body->_body, at, turn);
        }
        if (auto* collider = dynamic_cast<Collider*>(component.get()); collider && collider->_fixture) {
            if (collider->_own) place(*collider->_own, object.WorldPosition(), object.WorldRotation());
            if (object.WorldScale() != collider->_scale || object.Layer() != collider->_layer) collider->Refresh();
        }
    }
    for (Object* child : object.Children()) Place(*child);
}

void Physics::Sync() {
    auto& moved = _world.Moved();
    for (size_t i = 0; i < moved.size(); i++)
        if (Object* object = moved[i].Get()) {
            object->StopWatching();
            Place(*object);
        }
    moved.clear();
}

void Physics::BeginSteps() {
    Sync();
    if (!std::exchange(_state->isShownBetween, false)) return;
    for (Body* body : _state->moving)
        if (body->_before != body->_now || body->_turnBefore != body->_turnNow)
            body->Owner().Show(body->_now, body->_turnNow);
}

void Physics::Step(double seconds) {
    Sync();
    _state->world.Step(float(seconds), 6, 2);
    for (Body* body : _state->moving) {
        body->_before = body->_now;
        body->_turnBefore = body->_turnNow;
        body->_now = From(body->_body->GetPosition());
        body->_turnNow = body->_body->GetAngle() / DegreesToRadians;
        body->Owner().Show(body->_now, body->_turnNow);
    }
    _state->Deliver();
}

void Physics::Show(float share) {
    Sync();
    _state->isShownBetween = true;
    for (Body* body : _state->moving)
        if (body->_before != body->_now || body->_turnBefore != body->_turnNow)
            body->Owner().Show(Lerp(body->_before, body->_now, share), Lerp(body->_turnBefore, body->_turnNow, share));
}

void Physics::Overlap(Vec2 middle, float radius, uint32_t layers, std::vector<Collider*>& found) {
    found.clear();
    Sync();
    struct Query final : b2QueryCallback {
        uint32_t layers;
        b2CircleShape circle;
        b2Transform at;
        std::vector<Collider*>* found;
        bool ReportFixture(b2Fixture* fixture) override {
            Collider& collider = ColliderOf(fixture);
            if ((layers >> collider._layer & 1) && collider.IsActive() &&
                b2TestOverlap(&circle, 0, fixture->GetShape(), 0, at, fixture->GetBody()->GetTransform()))
                found->push_back(&collider);
            return true;
        }
    } query;
    query.layers = layers;
    query.circle.m_radius = radius;
    query.at.Set(To(middle), 0);
    query.found = &found;
    b2AABB box;
    box.lowerBound = To(middle - Vec2{radius, radius});
    box.upperBound = To(middle + Vec2{radius, radius});
    _state->world.QueryAABB(&query, box);
}

void Physics::Cast(Vec2 from, Vec2 to, uint32_t layers, std::vector<Hit>& found) {
    found.clear();
    Sync();
    if ((to - from).LengthSquared() < 1e-10f) return;
    struct Ray final : b2RayCastCallback {
        uint32_t layers;
        float length;
        std::vector<Hit>* found;
        float ReportFixture(b2Fixture* fixture, const b2Vec2& point, const b2Vec2& normal, float share) override {
            Collider& collider = ColliderOf(fixture);
            if ((layers >> collider._layer & 1) && collider.IsActive())
                found->push_back({&collider, From(point), From(normal), share * length});
            return 1;
        }
    } ray;
    ray.layers = layers;
    ray.length = Distance(from, to);
    ray.found = &found;
    _state->world.RayCast(&ray, To(from), To(to));
    // a ray does not see what it starts in
    std::vector<Collider*> around;
    Overlap(from, 0.001f, layers, around);
    for (Collider* collider : around)
        if (std::none_of(found.begin(), found.end(), [&](const Hit& hit) { return hit.collider == collider; }))
            found.push_back({collider, from, (from - to).Unit(), 0});
    SortBy(found, [](const Hit& hit) { return hit.distance; });
}

std::optional<Hit> Physics::CastFirst(Vec2 from, Vec2 to, uint32_t layers) {
    static std::vector<Hit> hits;
    Cast(from, to, layers, hits);
    if (hits.empty()) return {};
    return hits[0];
}

// ---- bodies

Body::~Body() = default;

void Body::OnCreated() {
    b2BodyDef definition;
    definition.type = kind == BodyKind::Dynamic     ? b2_dynamicBody
                      : kind == BodyKind::Kinematic ? b2_kinematicBody
                                                    : b2_staticBody;
    definition.position = To(_before = _now = Owner().WorldPosition());
    _turnBefore = _turnNow = Owner().WorldRotation();
    definition.angle = _turnNow * DegreesToRadians;
    definition.fixedRotation = keepsRotation;
    definition.linearDamping = drag;
    definition.angularDamping = turnDrag;
    definition.allowSleep = false;
    definition.enabled = false;
    _body = _physics->_state->world.CreateBody(&definition);
    Owner().Watch();
}

/// Box2D counts the mass from the shapes; ours is given.
void Body::Refresh() {
    if (!_body || kind != BodyKind::Dynamic) return;
    b2MassData data;
    _body->ResetMassData();
    _body->GetMassData(&data);
    data.I = data.mass > 0 ? data.I * mass / data.mass : mass;
    data.mass = mass;
    data.center.SetZero();
    _body->SetMassData(&data);
}

void Body::OnEnabled() {
    if (!_body) return;
    _before = _now = Owner().WorldPosition();
    _turnBefore = _turnNow = Owner().WorldRotation();
    _body->SetTransform(To(_now), _turnNow * DegreesToRadians);
    _body->SetEnabled(_isSimulated);
    if (kind != BodyKind::Static && _index == SIZE_MAX) {
        _index = _physics->_state->moving.size();
        _physics->_state->moving.push_back(this);
    }
}

void Body::OnDisabled() {
    if (!_body) return;
    _body->SetEnabled(false);
    _body->SetLinearVelocity({0, 0});
    _body->SetAngularVelocity(0);
    if (_index == SIZE_MAX) return;
    auto& moving = _physics->_state->moving;
    moving[_index] = moving.back();
    moving[_index]->_index = _index;
    moving.pop_back();
    _index = SIZE_MAX;
}

void Body::OnDestroyed() {
    if (!_body) return;
    for (Collider* collider : Owner().GetAll<Collider>())
        if (collider->_fixture && collider->_fixture->GetBody() == _body) collider->_fixture = nullptr;
    _physics->_state->world.DestroyBody(_body);
    _body = nullptr;
}

Vec2 Body::Velocity() const { return _body ? From(_body->GetLinearVelocity()) : Vec2{}; }
void Body::SetVelocity(Vec2 velocity) {
    if (_body) _body->SetLinearVelocity(To(velocity));
}
float Body::Spin() const { return _body ? _body->GetAngularVelocity() / DegreesToRadians : 0; }
void Body::SetSpin(float degrees) {
    if (_body) _body->SetAngularVelocity(degrees * DegreesToRadians);
}
void Body::AddForce(Vec2 force) {
    if (_body) _body->ApplyForceToCenter(To(force), true);
}
void Body::AddImpulse(Vec2 impulse) {
    if (_body) _body->ApplyLinearImpulseToCenter(To(impulse), true);
}
void Body::SetMass(float to) {
    mass = to;
    Refresh();
}
void Body::SetDrag(float to) {
    drag = to;
    if (_body) _body->SetLinearDamping(to);
}
void Body::SetSimulated(bool simulated) {
    _isSimulated = simulated;
    if (_body && IsActive()) _body->SetEnabled(simulated);
}
Vec2 Body::Place() const { return _now; }

// ---- colliders

Collider::~Collider() = default;

const Stream<Contact>& Collider::Hear(Event& event) {
    if (!event) event = std::make_unique<Subject<Contact>>();
    return *event;
}

void Collider::OnCreated() { Owner().Watch(); }

void Collider::OnEnabled() {
    if (_fixture) {
        if (_own) {
            _own->SetTransform(To(Owner().WorldPosition()), Owner().WorldRotation() * DegreesToRadians);
            _own->SetEnabled(true);
        }
        if (Owner().WorldScale() == _scale && Owner().Layer() == _layer) return;
        Remove();
    }
    _layer = Owner().Layer();
    _scale = Owner().WorldScale();
    Body* body = Owner().GetInParents<Body>();
    _body = body;
    b2Body* target = body ? body->_body : nullptr;
    Transform toBody;
    if (target) {
        toBody = body->Owner().ToWorld().Inverse() * Owner().ToWorld();
        toBody.origin = toBody.origin * body->Owner().WorldScale();
    } else {
        b2BodyDef definition;
        definition.position = To(Owner().WorldPosition());
        definition.angle = Owner().WorldRotation() * DegreesToRadians;
        target = _own = _physics->_state->world.CreateBody(&definition);
    }
    const Vec2 middle = toBody.origin + (offset * _scale).Turned(toBody.Rotation());
    b2CircleShape circle;
    b2PolygonShape box;
    b2FixtureDef definition;
    if (shape == ColliderShape::Circle) {
        circle.m_radius = radius * std::max(std::abs(_scale.x), std::abs(_scale.y));
        circle.m_p = To(middle);
        definition.shape = &circle;
    } else {
        box.SetAsBox(std::max(0.01f, std::abs(size.x * _scale.x) / 2), std::max(0.01f, std::abs(size.y * _scale.y) / 2),
                     To(middle), toBody.Rotation() * DegreesToRadians);
        definition.shape = &box;
    }
    definition.isSensor = isTrigger;
    definition.density = 1;
    definition.restitution = bounce;
    definition.friction = friction;
    definition.userData.pointer = reinterpret_cast<uintptr_t>(this);
    _fixture = target->CreateFixture(&definition);
    if (body) body->Refresh();
}

/// A new size in place: a new fixture would end and begin every contact.
void Collider::Refresh() {
    if (!_fixture) return;
    if (Owner().Layer() != _layer) {
        _layer = Owner().Layer();
        _fixture->Refilter();
    }
    const Vec2 scale = Owner().WorldScale();
    if (scale == _scale) return;
    const Vec2 change{_scale.x != 0 ? scale.x / _scale.x : 1, _scale.y != 0 ? scale.y / _scale.y : 1};
    if (shape == ColliderShape::Circle) {
        auto* circle = static_cast<b2CircleShape*>(_fixture->GetShape());
        circle->m_radius = radius * std::max(std::abs(scale.x), std::abs(scale.y));
        if (_body && &_body->Owner() == &Owner()) circle->m_p = To(offset * scale);
    } else {
        auto* box = static_cast<b2PolygonShape*>(_fixture->GetShape());
        for (int i = 0; i < box->m_count; i++) {
            box->m_vertices[i].x *= change.x;
            box->m_vertices[i].y *= change.y;
        }
        box->m_centroid = {box->m_centroid.x * change.x, box->m_centroid.y * change.y};
    }
    _scale = scale;
    b2Body* body = _fixture->GetBody();
    body->SetTransform(body->GetPosition(), body->GetAngle());
}

void Collider::SetRadius(float to) {
    radius = to;
    if (!_fixture || shape != ColliderShape::Circle) return;
    static_cast<b2CircleShape*>(_fixture->GetShape())->m_radius = to * std::max(std::abs(_scale.x), std::abs(_scale.y));
    b2Body* body = _fixture->GetBody();
    body->SetTransform(body->GetPosition(), body->GetAngle());
}

void Collider::OnDisabled() {
    if (_own)
        _own->SetEnabled(false);
    else if (!_body || !_body->IsActive())
        return;  // its body is off as a whole
    else
        Remove();
}

void Collider::Remove() {
    if (_fixture && !_own) _fixture->GetBody()->DestroyFixture(_fixture);
    if (_own) _physics->_state->world.DestroyBody(_own);
    _own = nullptr;
    _fixture = nullptr;
}

void Collider::OnDestroyed() { Remove(); }

Rect Collider::Bounds() const {
    if (!_fixture) return {Owner().WorldPosition().x, Owner().WorldPosition().y, 0, 0};
    b2AABB box;
    _fixture->GetShape()->ComputeAABB(&box, _fixture->GetBody()->GetTransform(), 0);
    return {box.lowerBound.x, box.lowerBound.y, box.upperBound.x - box.lowerBound.x,
            box.upperBound.y - box.lowerBound.y};
}

Vec2 Collider::ClosestPoint(Vec2 to) const {
    if (!_fixture) return Owner().WorldPosition();
    if (_fixture->TestPoint(To(to))) return to;
    b2CircleShape point;
    point.m_radius = 0;
    b2DistanceInput input;
    input.proxyA.Set(_fixture->GetShape(), 0);
    input.proxyB.Set(&point, 0);
    input.transformA = _fixture->GetBody()->GetTransform();
    input.transformB.Set(To(to), 0);
    input.useRadii = true;
    b2SimplexCache cache;
    cache.count = 0;
    b2DistanceOutput output;
    b2Distance(&output, &cache, &input);
    return From(output.pointA);
}

bool Collider::Touches(const Collider& other) const {
    return _fixture && other._fixture && IsActive() && other.IsActive() &&
           b2TestOverlap(_fixture->GetShape(), 0, other._fixture->GetShape(), 0, _fixture->GetBody()->GetTransform(),
                         other._fixture->GetBody()->GetTransform());
}

void RegisterPhysics() {
    Templates::Register<Body>("body");
    Templates::Register<Collider>("collider");
}
