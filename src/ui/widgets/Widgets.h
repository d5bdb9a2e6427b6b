#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Scroll.h"

class Tweens;
class Device;

/// The stars of a ship's level: one to five in gold, then one to five in red.
class ShipStarsView : public Component {
public:
    Element* stars = nullptr;
    FIELDS(stars)
    void UpdateView(int starsLevel);
    static int GetRedStarsCount(int level) { return std::max(0, level - 5); }
    static int GetYellowStarsCount(int level, int redStars) { return redStars < 1 ? level : 0; }
};

namespace RomeNumbersConvertor {
/// Empty, with a line in the log, outside of 1 to 3999.
std::string ConvertToRoman(int number);
}  // namespace RomeNumbersConvertor

/// Opens the links of the text beside it: pages and mails only.
class TextLinkHandler : public Component {
public:
    NEEDS(_device)
    void OnCreated() override;

private:
    Device* _device = nullptr;
    Subscription _tapped;
};

/// Greys out all of a part of the interface, except what carries a DesaturationIgnore.
namespace Desaturation {
void Desaturate(Object& root, bool active);
}
class DesaturationIgnore : public Component {};
/// Remembers how its element looked.
class DesaturationComponent : public Component {
public:
    void Desaturate(bool active);

private:
    Colour _colour;
    bool _isActive = false;
};

/// Its children stand evenly on a circle.
class CircularLayout : public Component {
public:
    float layoutRadius = 100, startAngle = 0;
    bool clockwise = true;
    FIELDS(layoutRadius, startAngle, clockwise)
    void OnUpdate() override { ArrangeElements(); }
    void ArrangeElements();
};

void RegisterWidgets();
