#pragma once
#include "engine/ui/Element.h"

/// Bits of colour that sink slowly behind something won; or snow, if it is told how that looks.
class Confetti : public Element {
public:
    int count = 36;
    std::string picture;
    Colour tint{0, 0, 0, -1};
    FIELDS_WITH(Element, count, picture, tint)
    NEEDS(_clock)
    void Draw(Painter& painter) override;

private:
    Clock* _clock = nullptr;
};
