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
class FallbackToastView : public ToastView {
public:
    class Element* container = nullptr;
    class Label* message = nullptr;
    Vec2 movement{0, -160};
    FIELDS(container, message, movement)
    NEEDS(_tweens)
    void ShowToast(const ShowToastNotificationEvent& event) override;

private:
    Tweens* _tweens = nullptr;
    Tween _move, _fade;
};

/// Shows each toast of one template at most once: a second one replaces its text.
class ToastContainerView : public Component {
public:
    NEEDS(_templates, _services)
    void OnCreated() override;

private:
    void ShowToast(const ShowToastNotificationEvent& event);
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    OrderedMap<std::string, Ref<ToastView>> _toasts;
    Subscription _subscription;
};
/// On a locked weapon slot: a tap says what is missing.
class ToastNotificationButton : public Component {
public:
    std::string key = "EQUIPMENT_WEAPON_SLOT";
    FIELDS(key)
    void OnCreated() override;

private:
    Subscription _click;
};

void RegisterToasts();
