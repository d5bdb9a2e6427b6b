#pragma once
#include "app/config/ConfigReference.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Object.h"

class Element;
class Image;
class Label;
struct CurrencyViewConfig;

/// One kind of money on the screen after a run: what came in, what the player now has of it, and by how much it was
/// multiplied.
class GameOverResourceView : public Component {
public:
    Image* icon = nullptr;
    Label *label = nullptr, *gain = nullptr, *total = nullptr;
    Element* multiplier = nullptr;
    FIELDS(icon, label, gain, total, multiplier)
    NEEDS(_currencies, _tweens)
    /// False for what has no name: nobody should see it. Without a total none is shown.
    bool Init(const std::string& resource, double current, std::optional<double> owned = {});
    void ShowMultiplier(double times);
    /// The same after a film: the tag is stamped on, and the total runs up.
    void Multiply(double times, double owned, double delay);

private:
    void ShowTotal(double owned);
    ConfigReference<CurrencyViewConfig>* _currencies = nullptr;
    Tweens* _tweens = nullptr;
    double _owned = 0;
};
