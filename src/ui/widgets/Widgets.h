#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Scroll.h"

class Tweens;

/// The stars of a ship's level: one to five in gold, then one to five in red.
class ShipStarsView : public Component {
public:
    Element* stars = nullptr;
    FIELDS(stars)
    void UpdateView(int starsLevel);
    static int GetRedStarsCount(int level) { return std::max(0, level - 5); }
    static int GetYellowStarsCount(int level, int redStars) { return redStars < 1 ? level : 0; }
};

/// A light that grows and fades: something is complete.
void Flash(Tweens& tweens, Image& flare, double seconds = 0.6);

namespace RomeNumbersConvertor {
/// Empty, with a line in the log, outside of 1 to 3999.
std::string ConvertToRoman(int number);
}  // namespace RomeNumbersConvertor

/// What a tab or an arrow brings comes from that side, −1 or 1, and takes the place of what was there.
void SlideIn(Tweens& tweens, Element& content, int side);

/// Greys out all of a part of the interface, except what carries a DesaturationIgnore.
namespace Desaturation {
void Desaturate(Object& root, bool active);
}

void RegisterWidgets();
