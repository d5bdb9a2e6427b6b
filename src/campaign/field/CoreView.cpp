#include "campaign/field/CoreView.h"

#include "engine/core/Clock.h"
#include "engine/draw/Sprites.h"
#include "engine/scene/Templates.h"

void CoreView::Init(Core& core, Colour colour) {
    _core = &core;
    _health = core.Health.Get();
    for (Sprite* sprite : tinted) sprite->tint = colour;
    _changes = core.Health.Subscribe([this](double health) { OnHealthChanged(health); });
}

void CoreView::OnHealthChanged(double health) {
    if (_core->IsDead()) return Owner().SetActive(false);
    const float ratio = std::clamp(GetHealthRatio(), 0.0f, 1.0f);
    Owner().SetScale(Lerp(minCoreSize, float(_core->Values.Size), ratio));
    if (health < _health && _clock->GameTime() > _flashAt) {
        _flashAt = _clock->GameTime() + 0.13;  // drilling hits in every step
        for (Sprite* sprite : tinted) sprite->Flash(0.08f, Colour{}.WithAlpha(0.6f));
    }
    _health = health;
}

void RegisterCore() { Templates::Register<CoreView>("CoreView"); }
