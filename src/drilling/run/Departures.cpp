#include "combat/ship/GameCamera.h"
#include "combat/ship/IShipView.h"
#include "combat/ship/ShipService.h"
#include "drilling/run/RunState.h"
#include "engine/core/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Palette.h"
#include "engine/motion/Tweens.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Templates.h"

namespace {
/// A ship that has broken a core flies on by itself: deeper into the planet, or home from its last core.
class Departure : public Component {
public:
    double delay = 2.2, time = 0.8;  // from the core's fall until the next level comes
    float speed = 60;                // at its end
    FIELDS(delay, time, speed)
    NEEDS(_run, _ship, _cameras, _tweens)
    void OnCreated() override {
        _subscriptions += _run->OnLevelFinished.Subscribe([this] { _tasks.Run(Leave(-1)); });
        _subscriptions += _run->OnPlanetCompleted.Subscribe([this] { _tasks.Run(Leave(1)); });
    }

private:
    /// 1 is up on the screen, away from the core.
    Task<> Leave(float way) {
        co_await Seconds(delay);
        IShipView* ship = _ship->GetShipView();
        const Camera* camera = _cameras->GameCamera();
        if (!ship || !camera) co_return;
        _cameras->UnregisterTarget();
        const float course = camera->Owner().WorldRotation() + 90 * way;
        ship->Turn(course);
        _tweens->Play(&ship->GetTransform(), time, [ship, course, this](float share) {
            ship->GetRigidBody().SetVelocity(Direction(course) * (speed * share * share));
        });
    }

    LevelProgressionEvents* _run = nullptr;
    ShipService* _ship = nullptr;
    CameraService* _cameras = nullptr;
    Tweens* _tweens = nullptr;
    Subscriptions _subscriptions;
    Tasks _tasks;
};

/// Comes for a ship that is lost for good, and takes it home while the result is prepared.
class Tug : public Drawable {
public:
    float width = 2.5f;
    std::string picture = "tug";
    FIELDS(width, picture, order)
    NEEDS(_run, _ship, _cameras, _clock)
    void OnCreated() override {
        _lost = _run->OnShipLost.Subscribe([this] { Begin(); });
    }
    void OnUpdate() override;
    void Draw(Painter& painter) override;

private:
    // seconds after the loss: it sets out, is there, has its hook in the ship
    static constexpr float SetsOut = 0.25f, IsThere = 0.9f, IsHooked = 1.1f;
    static constexpr float Rope = 4.2f, Pull = 18;                          // units; units a second more each second
    static constexpr Vec2 Hook{(10 - 128) / 256.0f, (128 - 132) / 256.0f};  // in the picture
    void Begin();
    LevelProgressionEvents* _run = nullptr;
    ShipService* _ship = nullptr;
    CameraService* _cameras = nullptr;
    Clock* _clock = nullptr;
    double _since = -1;
    float _home = 0, _shipTurned = 0;  // degrees: the way home, and how the wreck lay
    Vec2 _shipAt;
    Subscription _lost;
};

void Tug::Begin() {
    _since = _clock->GameTime();
    _home = _cameras->GameCamera() ? _cameras->GameCamera()->Owner().WorldRotation() + 90 : 90;
}

void Tug::OnUpdate() {
    IShipView* ship = _ship->GetShipView();
    if (_since < 0 || !ship) return;
    const float time = float(_clock->GameTime() - _since);
    const Vec2 home = Direction(_home), aside = Direction(_home - 90);
    Object& wreck = ship->GetTransform();
    if (time < IsThere) {
        _shipAt = wreck.WorldPosition();
        _shipTurned = wreck.WorldRotation();
    } else {
        // the rope straightens the wreck, then both leave together; the camera rests and sees them off
        _cameras->UnregisterTarget();
        if (const Camera* camera = _cameras->GameCamera()) _cameras->RegisterTarget(camera->Owner());
        ship->SetFreezeShip(true);
        const float hooked = std::min(1.0f, (time - IsThere) / (IsHooked - IsThere));
        const float pulling = std::max(0.0f, time - IsHooked);
        wreck.SetWorldPosition(_shipAt + home * (Pull / 2 * pulling * pulling));
        ship->Turn(_shipTurned + AngleBetween(_shipTurned, _home) * EaseAt(Ease::CubicOut, hooked));
    }
    const float left = 1 - EaseAt(Ease::CubicOut, std::clamp((time - SetsOut) / (IsThere - SetsOut), 0.0f, 1.0f));
    Owner().SetWorldPosition(wreck.WorldPosition() + home * (Rope + 18 * left) + aside * (8 * left));
    Owner().SetWorldRotation(_home + 150 * left);
}

void Tug::Draw(Painter& painter) {
    if (_since < 0) return;
    const float time = float(_clock->GameTime() - _since), half = width / 2;
    const Vec2 hook = Hook * width;
    if (const IShipView* ship = _ship->GetShipView(); ship && time > IsThere) {
        const Transform own = painter.CurrentTransform();
        const float length = Rope + hook.x - 1.5f;
        const float out = length * std::min(1.0f, (time - IsThere) / 0.1f);
        painter.Fill({hook.x - out, hook.y - 0.09f, out, 0.18f}, Palette::Ink);
        painter.Fill({hook.x - out, hook.y - 0.04f, out, 0.08f}, Colour::Hex(0xC9B48A));
        painter.SetTransform(own);
    }
    const float fire = width * (time < IsHooked ? 0.35f : 0.7f) * (1 + 0.1f * std::sin(time * 60));
    for (const float side : {-0.31f, 0.31f})
        painter.Draw(Picture::Find("exhaust"), {-0.3f * width - fire, side * width - 0.1f * width, fire, 0.2f * width},
                     Palette::Gold, true);
    painter.Draw(Picture::Find(picture), {-half, -half, width, width});
}
}  // namespace

void RegisterDepartures() {
    Templates::Register<Departure>("Departure");
    Templates::Register<Tug>("Tug");
}
