#include "combat/effects/FloatingTexts.h"

#include "engine/ui/Canvas.h"

namespace {
constexpr size_t Most = 60;
}

void FloatingTexts::Show(const std::string& text, Colour colour, Vec2 at, bool isCritical) {
    TextStyle style;
    style.size = isCritical ? criticalSize : size;
    style.isBold = true;
    style.colour = colour;
    style.outline = 0.1f;
    if (_texts.size() >= Most) _texts.erase(_texts.begin());
    const Vec2 beside{float(_random->Range(-0.5, 0.5)), float(_random->Range(-0.3, 0.3))};
    _texts.push_back({TextLayout::Make(text, style), at + beside, _clock->GameTime(), isCritical});
}

void FloatingTexts::OnUpdate() {
    const double now = _clock->GameTime();
    std::erase_if(_texts, [&](const Text& text) { return now - text.since >= double(duration); });
}

void FloatingTexts::Draw(Painter& painter) {
    if (_texts.empty()) return;
    const Transform world = painter.CurrentTransform() * Owner().ToWorld().Inverse();
    const float scale = world.ScaleOf().x / Canvas::UnitsInWorld;
    for (const Text& text : _texts) {
        const float share = float(_clock->GameTime() - text.since) / duration;
        const float up = rise * (1 - (1 - share) * (1 - share));
        // it jumps out of the hit
        const float grown = scale * (1 + (text.isCritical ? 0.7f : 0.35f) * std::max(0.0f, 1 - share * 8));
        const Vec2 half = text.layout->Size() / 2;
        painter.SetTransform({grown, 0, 0, grown, world * text.place - Vec2{0, up * scale}});
        painter.Draw(*text.layout, -half, Colour{}.WithAlpha(std::min(1.0f, 2 - 2 * share)));
    }
}
