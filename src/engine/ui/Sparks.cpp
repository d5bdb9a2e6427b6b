#include "engine/ui/Sparks.h"

void Sparks::OnEnabled() {
    Element::OnEnabled();
    Clear();
    if (playsAtOnce) Play();
}

void Sparks::OnUpdate() { Run(float(_clock->UnscaledDelta()), {}, *_random); }

void Sparks::Draw(Painter& painter) {
    const Transform own = painter.CurrentTransform();
    _pieces.Draw(painter, own);
}
