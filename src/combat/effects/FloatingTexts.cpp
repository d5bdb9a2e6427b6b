#include "combat/effects/FloatingTexts.h"

#include "engine/draw/Camera.h"
#include "engine/ui/Canvas.h"

namespace {
constexpr size_t Most = 60;
constexpr float CriticalRow = 1.1f;
constexpr float UsualHeight = 30 * Canvas::UnitsInWorld;  // of the screen
}  // namespace

void FloatingTexts::Show(const std::string& text, Colour colour, Vec2 at, bool isCritical) {
    TextStyle style;
    style.size = isCritical ? criticalSize : size;
    style.isBold = true;
    style.colour = colour;
    style.outline = 0.1f;
    if (_texts.size() >= Most) _texts.erase(_texts.begin());
    // quick hits on one spot are read one by one: in three columns, and the wide ones in three rows above
    const float column = float(_shown++ % 3) - 1;
    const Vec2 scatter{float(_random->Range(-0.15, 0.15)), float(_random->Range(-0.3, 0.3))};
    const Vec2 beside = isCritical ? Vec2{scatter.x, (column + 2) * CriticalRow} : Vec2{column, 0} + scatter;
    _texts.push_back({TextLayout::Make(text, style), at, beside, _clock->GameTime(), isCritical});
}

void FloatingTexts::OnUpdate() {
    const double now = _clock->GameTime();
    std::erase_if(_texts, [&](const Text& text) { return now - text.since >= double(duration); });
}

void FloatingTexts::Draw(Painter& painter) {
    if (_texts.empty()) return;
    const Transform world = painter.CurrentTransform() * Owner().ToWorld().Inverse();
    // as large as ever, however much the camera sees: they are read, not looked at
    const float scale = Camera::Current()->ScreenSize().y / UsualHeight;
    painter.SetRest(scale);
    for (const Text& text : _texts) {
        const float share = float(_clock->GameTime() - text.since) / duration;
        const float up = rise * (1 - (1 - share) * (1 - share));
        // it jumps out of the hit
        const float grown = scale * (1 + (text.isCritical ? 0.7f : 0.35f) * std::max(0.0f, 1 - share * 8));
        const Vec2 half = text.layout->Size() / 2;
        const Vec2 beside = text.beside * Vec2{1, -1} * scale * Canvas::UnitsInWorld;
        painter.SetTransform({grown, 0, 0, grown, world * text.place + beside - Vec2{0, up * scale}});
        painter.Draw(*text.layout, -half, Colour{}.WithAlpha(std::min(1.0f, 2 - 2 * share)));
    }
}
