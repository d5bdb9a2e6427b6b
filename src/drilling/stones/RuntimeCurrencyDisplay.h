#pragma once
#include "drilling/stones/ResourceHarvest.h"
#include "engine/motion/Tweens.h"

class Label;

/// A counter of the run: what the player owns together with what this level has brought. It counts up when something
/// comes in, and a burst keeps it moving.
class RuntimeCurrencyDisplay : public Component {
public:
    Label* text = nullptr;
    std::string currencyType = "Coins";  // or the name of a mineral
    double runUpDuration = 1, runUpDelay = 0.5;
    FIELDS(text, currencyType, runUpDuration, runUpDelay)
    NEEDS(_wallet, _tweens)
    void OnCreated() override;
    /// For rows that are made for each mineral of a planet.
    void SetCurrency(std::string type);

private:
    double Amount() const;
    void Show(double amount);
    void CountUp();
    IRuntimeResourceWallet* _wallet = nullptr;
    Tweens* _tweens = nullptr;
    double _shown = 0;
    Tween _runUp;
    Subscription _collected;
};
void RegisterRuntimeCurrencyDisplay();
