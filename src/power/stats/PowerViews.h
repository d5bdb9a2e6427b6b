#pragma once
#include "engine/motion/Tweens.h"
#include "ui/feedback/Toasts.h"

/// Runs from the old power level to the new one, and says by how much it went up or down.
class PowerLevelToastView : public ToastView {
public:
    class Element* container = nullptr;
    class Label *level = nullptr, *difference = nullptr;
    class Image* arrow = nullptr;
    double showDuration = 0.5, runupDuration = 2, hideDuration = 1;
    Colour positive = Colour::Hex(0x3DF2AC), negative = Colour::Hex(0xFF8A7A);
    FIELDS(container, level, difference, arrow, showDuration, runupDuration, hideDuration, positive, negative)
    void Inject(Tweens& tweens) { _tweens = &tweens; }
    void ShowToast(const ShowToastNotificationEvent& event) override;
    void Redraw(const ShowToastNotificationEvent& event) override;

private:
    Tweens* _tweens = nullptr;
    Tween _sequence;
};
void RegisterPowerViews();
