#include "economy/wallet/Wallet.h"

#include "economy/conditions/FeatureUnlock.h"
#include "economy/quests/QuestCounters.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"

void PlayerWalletRepository::SaveCurrencyAmount(const std::string& id, double amount) {
    _save.Change<PlayerWalletSave>([&](auto& save) { save.CurrencyAmounts[id] = amount; });
}
double PlayerWalletRepository::GetCurrencyAmount(const std::string& id) const {
    return _save.Get<PlayerWalletSave>().CurrencyAmounts.GetValueOrDefault(id);
}
OrderedMap<std::string, double> PlayerWalletRepository::GetAllCurrencyAmounts() const {
    OrderedMap<std::string, double> all;
    for (const auto& [id, amount] : _save.Get<PlayerWalletSave>().CurrencyAmounts) all[id] = amount;
    return all;
}

void PlayerWalletService::Initialize() {
    _subscriptions += _events.OnCurrencyCollected.Subscribe(
        [this](const CurrencyCollectedEvent& event) { Change(event.Type, event.Amount); });
    _subscriptions +=
        _events.OnCurrencyUsed.Subscribe([this](const CurrencyUsedEvent& event) { Change(event.Type, -event.Amount); });
}

void PlayerWalletService::Change(const std::string& id, double by) {
    const double total = _repository.GetCurrencyAmount(id) + by;
    _repository.SaveCurrencyAmount(id, total);
    _events.OnPlayerWalletUpdated.Raise({id, total});
}

bool PlayerWalletService::HasEnoughCurrency(const OrderedMap<std::string, double>& prices) const {
    return std::all_of(prices.begin(), prices.end(),
                       [this](const auto& price) { return HasEnoughCurrency(price.first, price.second); });
}

void PlayerWalletService::ResetCurrency(CurrencyUsedEvent used) {
    used.Amount = GetCurrencyAmount(used.Type);
    if (used.Amount > 0) _events.OnCurrencyUsed.Raise(used);
}

void PlayerWalletQuestTracker::Initialize() {
    _subscription = _wallet.OnCurrencyUsed.Subscribe([this](const CurrencyUsedEvent& event) {
        _counters.OnCurrencyUsed.Raise({event.Type, event.Amount});
    });
}

void InstallPlayerWallet(Container& container) {
    container.Bind<PlayerWalletRepository>().As<IPlayerWalletRepository>();
    container.Bind<PlayerWalletQuestTracker>();
    container.Bind<PlayerWalletEvents>();
    container.Bind<PlayerWalletService>();
    ConfigAssetHelper::InstallResourceConfig<GemsUnlockConfig>(container);
}
