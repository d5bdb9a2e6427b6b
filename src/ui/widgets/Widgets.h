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

// ---- health

ENUM(ChangeType, Instant, Damage, Drain)
struct HealthChangedEvent {
    double Health = 0, MaxHealth = 0, Shield = 0, MaxShield = 0;
    ::ChangeType ChangeType = ::ChangeType::Instant;
};

/// Health that glides to its new value. What was lost stays visible for a moment, then shrinks away: bright for a hit,
/// dull for what drains.
class HealthBarView : public Element {
public:
    Colour fillColour = Colour::Hex(0x3DF2AC);
    double healthAnimationDuration = 0.5, damageAnimationDuration = 0.5, damageAnimationDelay = 0.5;
    Maybe<Label> text;
    FIELDS_WITH(Element, fillColour, healthAnimationDuration, damageAnimationDuration, damageAnimationDelay, text)
    NEEDS(_clock)
    /// How far the share of health fell.
    float OnHealthChanged(const HealthChangedEvent& event);
    void OnHealthDamageChanged(const HealthChangedEvent& event) { Lose(event, _damage); }
    void OnHealthChangedDrain(const HealthChangedEvent& event) { Lose(event, _drain); }
    /// By the event's own kind.
    void Apply(const HealthChangedEvent& event);
    /// For bars with several phases: the lower one shows through where this one has gone.
    void SetCurrentHealthSliderColor(Colour fill, Colour background) { fillColour = fill, _background = background; }
    float CurrentShare() const { return _shown; }
    float DamageShare() const { return _current + _drain.height + _damage.height; }

    void OnUpdate() override;
    void Draw(Painter& painter) override;

protected:
    Vec2 Measure(float mostWidth) override { return {std::min(mostWidth, 420.0f), 36}; }

private:
    struct Trail {
        float height = 0;
        double wait = 0, elapsed = -1;  // below 0: at rest
    };
    void Lose(const HealthChangedEvent& event, Trail& trail);
    void Shrink(Trail& trail, double delta) const;
    Clock* _clock = nullptr;
    Trail _damage, _drain;
    float _current = 0, _shown = 1, _shield = 0;
    Colour _background{0, 0, 0, 0};
    double _glide = 0;
};
/// Colours by phase, over and over.
struct HealthBarColorViewConfig {
    std::vector<Colour> HealthBarFillColors, HealthBarGradientColors;
    FIELDS(HealthBarFillColors, HealthBarGradientColors)
    Colour GetFillColorByMod(int index) const { return ByMod(HealthBarFillColors, index); }
    Colour GetGradientColorByMod(int index) const { return ByMod(HealthBarGradientColors, index); }

private:
    static Colour ByMod(const std::vector<Colour>& colours, int index) {
        return colours.empty() ? Colour{} : colours[size_t(index) % colours.size()];
    }
};
void RegisterWidgets();
