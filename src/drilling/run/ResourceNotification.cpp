#include "drilling/run/ResourceNotification.h"

#include "economy/effects/VisualEffects.h"
#include "economy/rewards/CurrencyViews.h"
#include "engine/ui/Controls.h"
#include "ui/texts/Notation.h"

void ResourceNotificationView::Init(const std::string& resourceType) {
    if (const CurrencyViewData* view = _config->Value().GetCurrencyViewData(resourceType)) {
        icon->SetPicture(view->Icon);
        icon->tint = view->Color;
        currency->SetText(view->GetName());
        amount->SetColour(view->Color);
    }
    icon->Get<FlyTarget>()->id = resourceType;
    panel->shift.x = -slideWay;
    panel->alpha = 0;
}

void ResourceNotificationView::Show(double newAmount, double seconds) {
    if (!std::exchange(_isShowing, true)) {
        Owner().SetSiblingIndex(0);
        SetActive(true);
        _tweens->Shift(*panel, {}, slideTime).With(Ease::CubicOut);
        _tweens->Fade(*panel, 1, slideTime);
    }
    const double before = std::exchange(_amount, newAmount);
    const auto show = [this](double now) { amount->SetText(NotationHelper::ToNotationFloor(now)); };
    _count.Kill();
    if (seconds > 0 && newAmount >= before + 10)
        _count = _tweens->Play(&Owner(), seconds, [=](float share) { show(Lerp(before, newAmount, double(share))); });
    else
        show(newAmount);
    _timer = After(showDuration).Subscribe([this] { Hide(); });
}

void ResourceNotificationView::Hide() {
    _isShowing = false;
    _tweens->Shift(*panel, {-slideWay, 0}, slideTime).With(Ease::CubicIn).Then([this] {
        if (!_isShowing) SetActive(false);
    });
    _tweens->Fade(*panel, 0, slideTime);
}
