#pragma once
#include "engine/scene/Object.h"

class b2Body;
class b2Fixture;
class b2Shape;
class Physics;
class Collider;

ENUM(BodyKind, Dynamic, Kinematic, Static)

/// Moves its object. Whatever moves is dynamic, so that triggers notice it; only what never touches anything that
/// stands still may be kinematic. Velocities are units a second, turns degrees a second.
class Body final : public Component {
public:
    BodyKind kind = BodyKind::Dynamic;
    float mass = 1, drag = 0, turnDrag = 0;
    bool keepsRotation = true;
    FIELDS(kind, mass, drag, turnDrag, keepsRotation)
    ~Body() override;

    NEEDS(_physics)
    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    float Spin() const;
    void SetSpin(float degrees);
    /// Over the next step.
    void AddForce(Vec2 force);
    void SetMass(float to);
    void SetDrag(float to);
    /// Whether pushes leave its rotation alone.
    void SetKeepsRotation(bool keeps);
    void SetKind(BodyKind to);
    /// Off: it stays where it is and touches nothing.
    void SetSimulated(bool simulated);
    /// Where it is in the present step; the object is drawn between two steps.
    Vec2 Place() const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class Physics;
    friend class Collider;
    void CountMass();
    void JoinMoving();
    void LeaveMoving();
    /// Code has moved or turned the object.
    void Follow();
    void PutHere();
    void ShowAt(Vec2 place, float turn);
    Physics* _physics = nullptr;
    b2Body* _body = nullptr;
    size_t _index = SIZE_MAX;  // in the list of the moving
    Vec2 _before, _now, _shown;
    float _turnBefore = 0, _turnNow = 0, _turnShown = 0;
    bool _isSimulated = true;
};

struct Contact {
    Collider* self;
    Collider* other;
    Vec2 point;
    Vec2 normal;  // from the other towards this one
};

ENUM(ColliderShape, Circle, Box)

/// A shape that touches others. It belongs to the body of its object or of the nearest one around it; without any it
/// stands still until code moves it. Its size follows the object's scale.
class Collider final : public Component {
public:
    ColliderShape shape = ColliderShape::Circle;
    float radius = 0.5f;
    Vec2 size{1, 1}, offset;
    bool isTrigger = false;  // touches without pushing
    float bounce = 0, friction = 0;
    FIELDS(shape, radius, size, offset, isTrigger, bounce, friction)
    ~Collider() override;

    NEEDS(_physics)
    /// Told after each step, while both are live: whoever was destroyed or switched off in between neither hears nor
    /// is named any more, also when it leaves a pool again at once.
    const Stream<Contact>& Entered() { return Hear(_entered); }
    /// In every step from the one after the first.
    const Stream<Contact>& Stayed();
    const Stream<Contact>& Left() { return Hear(_left); }

    Body* GetBody() const { return _body.Get(); }
    Rect Bounds() const;
    Vec2 ClosestPoint(Vec2 to) const;
    bool Touches(const Collider& other) const;
    void SetRadius(float to);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class Physics;
    friend class Body;
    using Event = std::unique_ptr<Subject<Contact>>;
    struct Form {
        Vec2 middle, half;  // a circle's radius stands in both
        float turn = 0;
        bool operator==(const Form&) const = default;
    };
    static const Stream<Contact>& Hear(Event& event);
    Form Measure() const;
    void Fill(b2Shape& to) const;
    void Refresh();
    void Attach(Body* body);
    void Remove();
    void Reshape();
    Physics* _physics = nullptr;
    Ref<Body> _body;
    b2Body* _own = nullptr;  // without a body
    b2Fixture* _fixture = nullptr;
    Form _form;
    int _layer = 0;
    uint32_t _life = 0;          // grows whenever it is switched off
    bool _isPassedOver = false;  // others met its shape while it was off
    Event _entered, _stayed, _left;
};

struct Hit {
    Collider* collider;
    Vec2 point, normal;
    float distance;
};

/// Which layers touch each other, from assets/config/PhysicsLayers.json.
class Layers {
public:
    /// −1 for an unknown name.
    static int Find(std::string_view name);
    /// For queries: Layers::Mask({"Enemy", "Core"}).
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    static bool Touch(int a, int b);
    static constexpr uint32_t All = ~0u;
    static constexpr uint32_t None = 0;
};

/// All bodies of the world. Contacts are noted during a step and told after it, so that handlers may destroy, pool
/// and spawn what they like. Queries see what code has moved in the same frame.
class Physics {
public:
    explicit Physics(World& world);
    ~Physics();

    /// Puts bodies where the last step left them, before anybody asks for places in a step.
    void BeginSteps();
    void Step(double seconds);
    /// Shows bodies between their last two steps; `share` of a step has passed since.
    void Show(float share);

    void Overlap(Vec2 middle, float radius, uint32_t layers, std::vector<Collider*>& found);
    /// Everything on the way, in order.
    void Cast(Vec2 from, Vec2 to, uint32_t layers, std::vector<Hit>& found);
    std::optional<Hit> CastFirst(Vec2 from, Vec2 to, uint32_t layers);
    int BodyCount() const;
    /// Nothing could move: no ship flies anywhere.
    bool IsAtRest() const;

private:
    friend class Body;
    friend class Collider;
    struct State;
    void Sync() const;
    static void Follow(Object& moved);
    World& _world;
    std::unique_ptr<State> _state;
};

/// Makes bodies and colliders usable in templates.
void RegisterPhysics();
