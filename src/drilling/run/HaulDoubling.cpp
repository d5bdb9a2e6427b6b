#include "drilling/run/HaulDoubling.h"

#include "economy/wallet/Wallet.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"
#include "store/ads/Ads.h"

void HaulDoubling::Initialize() {
    const auto owed = _save.Get<AdsSave>().OwedGains;
    Forget();
    for (const auto& [currency, amount] : owed)
        _events.OnCurrencyCollected.Raise(ResourceCollectedEvent(currency, amount));
}

void HaulDoubling::Owe(const OrderedMap<std::string, double>& gains) {
    if (!_ads.GetNoAdsActive()) return;
    _save.Change<AdsSave>([&](auto& save) {
        save.OwedGains = {};
        for (const auto& [currency, amount] : gains) save.OwedGains[currency] = amount;
    });
}

void HaulDoubling::Forget() {
    if (_save.Get<AdsSave>().OwedGains.Count() > 0) _save.Change<AdsSave>([](auto& save) { save.OwedGains = {}; });
}

void InstallHaulDoubling(Container& container) { container.Bind<HaulDoubling>(); }
