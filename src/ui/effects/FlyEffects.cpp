#include "ui/effects/FlyEffects.h"

#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "ui/audio/Audio.h"

namespace {
constexpr double BurstSeconds = 0.3, RestSeconds = 0.12, FlightSeconds = 0.55;
constexpr float PieceSize = 74;
}  // namespace

void PlayCurrencyFXView::OnStart() {
    _subscriptions += _effects->OnPlayCurrencyFXEvent.Subscribe([this](const PlayCurrencyFXEvent& event) {
        if (event.CurrencyType == CurrencyType::Gems) PlayGems();
    });
    _subscriptions += _effects->OnPlayResourceFXEvent.Subscribe(
        [this](const PlayResourceFXEvent& event) { PlayResource(event.ResourceType, event.Amount); });
}

Vec2 PlayCurrencyFXView::TargetOf(const std::string& resourceType) {
    for (FlyTarget* target : GetWorld().Root().GetAll<FlyTarget>())
        if (target->id == resourceType && target->IsActive())
            if (auto* element = target->Get<Element>()) return FromScreen(element->ToScreen() * Vec2{});
    return {0, -Size().y / 2 - PieceSize};
}

void PlayCurrencyFXView::PlayResource(const std::string& resourceType, double amount) {
    const CurrencyViewData* view = (*_views)->GetCurrencyViewData(resourceType);
    if (!view) return;
    const int pieces = int(std::clamp(amount, 1.0, double(maxParticlesAmount)));
    const Vec2 target = TargetOf(resourceType);
    for (int i = 0; i < pieces; i++) {
        const double angle = _random->Range(0.0, 6.283), reach = _random->Range(60.0, 230.0);
        _pieces.push_back({Picture::Find(view->Icon),
                           {float(std::cos(angle) * reach), float(std::sin(angle) * reach)},
                           target,
                           -0.03 * i,
                           float(_random->Range(-40.0, 40.0)),
                           false});
    }
}

void PlayCurrencyFXView::OnUpdate() {
    for (Piece& piece : _pieces) {
        piece.age += _clock->UnscaledDelta();
        if (!piece.hasArrived && piece.age >= BurstSeconds + RestSeconds + FlightSeconds) {
            piece.hasArrived = true;
            AudioHelper::Play("GemArrive");
        }
    }
    std::erase_if(_pieces, [](const Piece& piece) { return piece.hasArrived; });
}

void PlayCurrencyFXView::Draw(Painter& painter) {
    const Transform own = painter.CurrentTransform();
    for (const Piece& piece : _pieces) {
        if (piece.age < 0) continue;
        const float burst = EaseAt(Ease::CubicOut, float(std::min(piece.age / BurstSeconds, 1.0)));
        const float flight = EaseAt(
            Ease::CubicIn, float(std::clamp((piece.age - BurstSeconds - RestSeconds) / FlightSeconds, 0.0, 1.0)));
        const Vec2 place = piece.burst * burst + (piece.target - piece.burst) * flight;
        const float size = PieceSize * (0.4f + 0.6f * burst) * (1 - 0.35f * flight);
        painter.SetTransform(own * Transform::Of(place, piece.spin * (1 - flight), {1, 1}));
        painter.Draw(piece.picture, {-size / 2, -size / 2, size, size});
    }
    painter.SetTransform(own);
}

void RegisterFlyEffects() {
    Templates::Register<FlyTarget>("FlyTarget");
    Templates::Register<PlayCurrencyFXView>("flyeffects");
}
