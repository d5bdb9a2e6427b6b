#include "drilling/stones/RuntimeCurrencyDisplay.h"

#include "engine/scene/Templates.h"
#include "engine/ui/Labels.h"
#include "ui/texts/Notation.h"

void RuntimeCurrencyDisplay::OnCreated() {
    Show(Amount());
    _collected = _wallet->OnCurrencyCollected.Subscribe([this](const CurrencyCollectedEvent& event) {
        if (event.Type == currencyType) CountUp();
    });
}
void RuntimeCurrencyDisplay::SetCurrency(std::string type) {
    currencyType = std::move(type);
    _runUp.Kill();
    Show(Amount());
}

double RuntimeCurrencyDisplay::Amount() const {
    const auto type = Parse<ResourceType>(currencyType);
    return type ? _wallet->GetResourceAmount(*type) : _wallet->GetCoinsAmount();
}
void RuntimeCurrencyDisplay::Show(double amount) {
    _shown = std::floor(amount);
    text->SetText(NotationHelper::ToNotationFloor(_shown));
}
void RuntimeCurrencyDisplay::CountUp() {
    const double delay = _runUp.IsRunning() ? 0 : runUpDelay;
    _runUp.Kill();
    _runUp = _tweens->Play(&Owner(), runUpDuration,
                           [this, from = _shown, to = Amount()](float share) { Show(Lerp(from, to, double(share))); });
    _runUp.After(delay).Then([this] { Show(Amount()); });
}

void RegisterRuntimeCurrencyDisplay() { Templates::Register<RuntimeCurrencyDisplay>("RuntimeCurrencyDisplay"); }
