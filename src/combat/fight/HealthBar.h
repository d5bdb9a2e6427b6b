#pragma once
#include "combat/ship/ShipEvents.h"
#include "engine/ui/Controls.h"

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
    std::vector<Colour> HealthBarFillColors;
    FIELDS(HealthBarFillColors)
    Colour GetFillColorByMod(int index) const {
        return HealthBarFillColors.empty() ? Colour{} : HealthBarFillColors[size_t(index) % HealthBarFillColors.size()];
    }
};
void RegisterHealthBar();
