#include "campaign/run/Pilot.h"

#include "combat/ship/GameCamera.h"
#include "combat/ship/ShipService.h"
#include "combat/ship/Steering.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Controls.h"
#include "perks/views/ChoosePerkPopup.h"
#include "planets/revives/RevivePopup.h"

namespace {
constexpr int StepsToThink = 8;          // a person does not change his mind more often
constexpr float Sight = 7;               // units
constexpr float Widest = 60, Turn = 15;  // degrees
constexpr float Detour = 2.5f;           // stones that it would rather break than fly the widest way
}  // namespace

void Pilot::Steer(Container& services) {
    auto* ships = services.TryGet<ShipService>();
    auto* input = services.TryGet<IInputEvents>();
    const Object* ship = ships ? ships->GetShipTransform() : nullptr;
    if (!ship || !input) return;
    const Vec2 at = ship->WorldPosition(), toCore = -at.Unit();
    if (_steps++ % StepsToThink == 0) {
        static const uint32_t stones = Layers::Mask({"Resource"});
        float best = std::numeric_limits<float>::max();
        std::vector<Hit> hits;
        for (float way = 0; way <= Widest; way += Turn)
            for (const float side : {1.0f, -1.0f}) {
                hits.clear();
                const Vec2 ray = toCore.Turned(way * side) * std::min(Sight, at.Length());
                services.Get<Physics>().Cast(at, at + ray, stones, hits);
                const float cost = float(hits.size()) + way / Widest * Detour;
                if (cost < best) best = cost, _way = way * side;
            }
    }
    const Vec2 up = services.Get<CameraService>().GetCameraUp(), right{up.y, -up.x}, way = toCore.Turned(_way);
    input->OnJoystickInputSource.Raise({Dot(way, right), Dot(way, up)});
}

void Pilot::Answer(Container& services) {
    const auto& popups = services.Get<PopupService>();
    if (const auto* revive = popups.GetActivePopup<RevivePopupView>()) return revive->cancelButton->clicked.Raise();
    const auto* offer = popups.GetActivePopup<ChoosePerkPopupView>();
    if (offer && offer->CanChoose()) offer->slot.front()->Get<Button>()->clicked.Raise();
}
