#include "power/stats/PowerViews.h"

#include "app/kernel/Kernel.h"
#include "engine/ui/Controls.h"
#include "power/stats/ShipStatsProxy.h"

void PowerLevelToastView::ShowToast(const ShowToastNotificationEvent& event) {
    container->Owner().SetScale(0);
    _tweens->Scale(container->Owner(), 1, showDuration).With(Ease::BackOut).Unscaled();
    Redraw(event);
}

void PowerLevelToastView::Redraw(const ShowToastNotificationEvent& event) {
    const auto& power = dynamic_cast<const PowerLevelToastParameters&>(*event.Parameters);
    const double last = power.LastPowerLevel, current = power.CurrentPowerLevel;
    const bool isMore = current > last;
    const auto show = [this](double number) { level->SetText(NotationHelper::ToNotationFloor(number)); };
    show(last);
    difference->SetText((isMore ? "" : "−") + NotationHelper::ToNotationFloor(std::abs(current - last)));
    difference->colour = arrow->tint = isMore ? positive : negative;
    arrow->Owner().SetRotation(isMore ? 0 : 180);

    _sequence.Kill();
    container->alpha = 1;
    level->Owner().SetScale(1);
    _sequence =
        _tweens
            ->Sequence({_tweens->Play(&Owner(), runupDuration / 2,
                                      [show, last, current](float share) { show(last + (current - last) * share); }),
                        _tweens->Punch(level->Owner(), 0.1f, hideDuration / 2),
                        _tweens->Fade(*container, 0, hideDuration / 2).With(Ease::QuadIn).After(runupDuration / 2)})
            .Unscaled()
            .Then([this] {
                if (OnFinish) OnFinish();
            });
}

void RegisterPowerViews() { Templates::Register<PowerLevelToastView>("PowerLevelToastView"); }
