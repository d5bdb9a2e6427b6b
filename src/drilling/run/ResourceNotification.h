#pragma once
#include "app/config/ConfigReference.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Object.h"

class Element;
class Image;
class Label;
struct CurrencyViewConfig;

/// One mineral that comes in, with all that the player now has of it.
class ResourceNotificationView : public Component {
public:
    Image* icon = nullptr;
    Label *currency = nullptr, *amount = nullptr;
    Element* panel = nullptr;
    double showDuration = 3, slideTime = 0.25;
    float slideWay = 420;
    bool isRare = false;
    FIELDS(icon, currency, amount, panel, showDuration, slideTime, slideWay, isRare)
    NEEDS(_tweens, _config)
    void Init(const std::string& resourceType);
    /// Comes in, if it is away, and stays for a while. `seconds`: the number runs there for so long.
    void Show(double newAmount, double seconds = 0);
    bool IsShowing() const { return _isShowing; }
    /// At once: another one takes its place.
    void GiveWay();

private:
    void Hide();
    Tweens* _tweens = nullptr;
    ConfigReference<CurrencyViewConfig>* _config = nullptr;
    bool _isShowing = false;
    double _amount = 0;
    Tween _count;
    Subscription _timer;
};
