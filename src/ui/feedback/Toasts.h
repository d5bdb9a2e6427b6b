#pragma once
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"

/// What a toast with a view of its own shows; each derives its own.
struct ToastParameters {
    virtual ~ToastParameters() = default;
};
/// A short message that floats up and fades.
struct ShowToastNotificationEvent {
    std::string Message;
    double Duration = 2;  // for views that heed it
    Vec2 CustomOffset;
    std::string ToastView;  // a template; empty: the usual one
    std::shared_ptr<const ToastParameters> Parameters = nullptr;
    std::string Sound = "PopupOpen";
};
class ToastHelper {
public:
    static Subject<ShowToastNotificationEvent>& OnToastNotificationShow();
    static void Show(std::string message) { OnToastNotificationShow().Raise({std::move(message), 2, {}, {}, nullptr}); }
    /// Why a wish cannot be met.
    static void Refuse(std::string message) {
        OnToastNotificationShow().Raise({std::move(message), 2, {}, {}, nullptr, "Refusal"});
    }
};

class ToastView : public Component {
public:
    virtual void ShowToast(const ShowToastNotificationEvent& event) = 0;
    virtual void Redraw(const ShowToastNotificationEvent& event) { ShowToast(event); }
    std::function<void()> OnFinish;
};
