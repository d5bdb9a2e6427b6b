#pragma once
#include "engine/ui/Element.h"

/// Bits of colour that sink slowly behind something won.
class Confetti : public Element {
public:
    int count = 36;
    FIELDS_WITH(Element, count)
    NEEDS(_clock)
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
};
