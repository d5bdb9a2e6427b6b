#pragma once
#include "engine/draw/Particles.h"
#include "engine/ui/Element.h"

/// A fountain on a canvas, in unscaled time: its middle is the source, lengths are units, and up is -90 degrees.
class Sparks : public Element, public Fountain {
public:
    template <class F>
    void VisitFields(F& f) {
        Element::VisitFields(f);
        Fountain::VisitFields(f);
    }
    NEEDS(_clock, _random)
    void OnEnabled() override;
    void OnUpdate() override;
    void Draw(Painter& painter) override;

protected:
    Vec2 Measure(float) override { return {}; }

private:
    Clock* _clock = nullptr;
    Random* _random = nullptr;
};
