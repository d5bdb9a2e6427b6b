#include "drilling/run/UnseenResults.h"

#include "economy/wallet/Wallet.h"
#include "persistence/records/Economy.h"
#include "persistence/records/Shop.h"
#include "persistence/SaveCommands.h"
#include "store/ads/Ads.h"

void UnseenResults::Initialize() {
    const auto owed = _save.Get<AdsSave>().OwedGains;
    ForgetGains();
    for (const auto& [currency, amount] : owed)
        _events.OnCurrencyCollected.Raise(ResourceCollectedEvent(currency, amount));
}

void UnseenResults::Owe(const OrderedMap<std::string, double>& gains, bool fillsBank) {
    if (fillsBank && !gains.IsEmpty()) _save.Change<PiggyBankOfferSave>([](auto& save) { save.IsRunOwed = true; });
    if (_ads.GetNoAdsActive())
        _save.Change<AdsSave>([&](auto& save) {
            save.OwedGains = {};
            for (const auto& [currency, amount] : gains) save.OwedGains[currency] = amount;
        });
    _save.SaveBatch();  // also writes to disk what the run has brought
}

void UnseenResults::Forget() {
    ForgetGains();
    if (_save.Get<PiggyBankOfferSave>().IsRunOwed)
        _save.Change<PiggyBankOfferSave>([](auto& save) { save.IsRunOwed = false; });
}

void UnseenResults::ForgetGains() {
    if (_save.Get<AdsSave>().OwedGains.Count() > 0) _save.Change<AdsSave>([](auto& save) { save.OwedGains = {}; });
}

void InstallUnseenResults(Container& container) { container.Bind<UnseenResults>(); }
