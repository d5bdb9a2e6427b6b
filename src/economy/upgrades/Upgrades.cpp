#include "economy/upgrades/Upgrades.h"

#include "app/sheets/UpgradesConfig.h"
#include "app/shell/Scenes.h"
#include "backend/reports/Analytics.h"
#include "economy/quests/QuestCounters.h"
#include "economy/wallet/Wallet.h"
#include "persistence/records/Economy.h"
#include "persistence/SaveCommands.h"

// ---- tables

namespace {
template <class Sheet>
void LoadGroup(UpgradeGroup group, const UpgradesConfig_UnlockData& unlocks,
               const UpgradesConfig_CurrencyIds& currencies, std::vector<std::shared_ptr<Upgrade>>& to) {
    struct Rows {
        int threshold;
        std::vector<UpgradeCost> costs;
        std::vector<double> values;
    };
    const auto sheet = LoadSheet<Sheet>();
    const auto currency = [&](int type) -> const std::string& {
        for (size_t i = 0; i < currencies.cost_type.size(); i++)
            if (currencies.cost_type[i] == type) return currencies.resource_name[i];
        throw DataError(Format("{0}: there is no currency of type {1}", {Sheet::SheetName, type}));
    };
    std::vector<std::pair<std::string, Rows>> upgrades;
    std::unordered_map<std::string, size_t> index;
    for (size_t i = 0; i < sheet.id.size(); i++) {
        const auto [at, isNew] = index.emplace(sheet.id[i], upgrades.size());
        if (isNew) upgrades.emplace_back(sheet.id[i], Rows{sheet.level[i], {}, {}});
        Rows& rows = upgrades[at->second].second;
        rows.values.push_back(sheet.effectvalue[i]);
        UpgradeCost& cost = rows.costs.emplace_back();
        const std::pair<int, double> slots[]{{sheet.costtype_1[i], sheet.costamount_1[i]},
                                             {sheet.costtype_2[i], sheet.costamount_2[i]},
                                             {sheet.costtype_3[i], sheet.costamount_3[i]}};
        for (const auto& [type, amount] : slots)
            if (type != -1) cost.Prices[currency(type)] = amount;
    }
    std::unordered_map<std::string, size_t> unlockRows;
    for (size_t i = 0; i < unlocks.upgrade_id.size(); i++) unlockRows.emplace(unlocks.upgrade_id[i], i);
    for (auto& [id, rows] : upgrades) {
        const auto row = unlockRows.find(id);
        if (row == unlockRows.end())
            throw DataError(Format("{0}: {1} has no row in UnlockData", {Sheet::SheetName, id}));
        const size_t i = row->second;
        to.push_back(std::make_shared<Upgrade>(
            id, std::string(NameOf(group)), std::move(rows.costs), std::move(rows.values), rows.threshold,
            UpgradeUnlockData{id, unlocks.prev_upgrade_id[i], unlocks.prev_upgradelvl_totease[i],
                              unlocks.prev_upgradelvl_toactive[i]}));
    }
}
}  // namespace

std::vector<std::shared_ptr<Upgrade>> UpgradesConfigurationsAsset::LoadUpgrades() const {
    const auto unlocks = LoadSheet<UpgradesConfig_UnlockData>();
    const auto currencies = LoadSheet<UpgradesConfig_CurrencyIds>();
    std::vector<std::shared_ptr<Upgrade>> upgrades;
    LoadGroup<UpgradesConfig_AttackUpgrades>(UpgradeGroup::Attack, unlocks, currencies, upgrades);
    LoadGroup<UpgradesConfig_DefenceUpgrades>(UpgradeGroup::Defence, unlocks, currencies, upgrades);
    LoadGroup<UpgradesConfig_EconomyUpgrades>(UpgradeGroup::Economy, unlocks, currencies, upgrades);
    return upgrades;
}

std::unordered_map<std::string, std::vector<int>> UpgradesConfigurationsAsset::LoadThresholds() const {
    const auto sheet = LoadSheet<UpgradesConfig_UpgradeThresholds>();
    std::unordered_map<std::string, std::vector<int>> thresholds;
    for (size_t i = 0; i < sheet.upgrade_key.size(); i++) {
        std::vector<int> list{sheet.threshold_1[i]};
        for (const int more : {sheet.threshold_2[i], sheet.threshold_3[i]})
            if (more != -1) list.push_back(more);
        if (!thresholds.emplace(sheet.upgrade_key[i], std::move(list)).second)
            throw DataError("UpgradesConfig_UpgradeThresholds has two rows for " + sheet.upgrade_key[i]);
    }
    return thresholds;
}

// ---- the save

namespace {
struct UpgradesWriteCommand : BatchCommand {
    UpgradesWriteCommand(std::string key, const UpgradeSaveData& upgrade)
        : UpgradeKey(std::move(key)), Upgrade(upgrade) {}
    void Execute(Save& save) override {
        save.Change<UpgradesSave>().Upgrades[UpgradeKey] = {Upgrade.Level, Upgrade.IsLocked};
    }
    std::string UpgradeKey;
    UpgradeSaveData Upgrade;
};
}  // namespace
void UpgradesRepository::Save(const std::string& upgradeKey, const UpgradeSaveData& upgrade) {
    _save.Apply(UpgradesWriteCommand(upgradeKey, upgrade));
}
UpgradeSaveData UpgradesRepository::Load(const std::string& upgradeKey) const {
    const UpgradeDto saved = _save.Save().Get<UpgradesSave>().Upgrades.GetValueOrDefault(upgradeKey);
    return {upgradeKey, saved.Level, saved.IsLocked};
}

// ---- levels

void UpgradesService::Initialize() {
    for (auto& upgrade : _configurations.LoadUpgrades()) {
        const auto [at, isNew] = _index.emplace(upgrade->Key, _upgrades.size());
        if (isNew)
            _upgrades.push_back(std::move(upgrade));
        else
            _upgrades[at->second] = std::move(upgrade);
    }
    for (const auto& upgrade : _upgrades) upgrade->LoadSavedData(_repository.Load(upgrade->Key));
}

std::shared_ptr<Upgrade> UpgradesService::GetUpgrade(const std::string& key) const {
    const auto found = _index.find(key);
    if (found != _index.end()) return _upgrades[found->second];
    Log::Error("[Upgrades] Upgrade " + key + " not found!");
    return nullptr;
}
std::vector<std::shared_ptr<Upgrade>> UpgradesService::GetUpgradesByGroup(std::string_view groupKey) const {
    std::vector<std::shared_ptr<Upgrade>> group;
    for (const auto& upgrade : _upgrades)
        if (upgrade->GroupKey == groupKey) group.push_back(upgrade);
    return group;
}

void UpgradesService::Unlock(Upgrade& upgrade) {
    upgrade.IsLocked = false;
    upgrade.SetLevel(0);
    Log::Info("[Upgrades] Upgrade " + upgrade.Key + " unlocked");
}
void UpgradesService::IncreaseLevel(Upgrade& upgrade) {
    upgrade.SetLevel(upgrade.Level + 1);
    Log::Info("[Upgrades] Upgrade " + upgrade.Key + " level increased");
    _counters.OnUpgradeTalent.Raise(upgrade.Key);
}
void UpgradesService::Changed(const std::shared_ptr<Upgrade>& upgrade) {
    _repository.Save(upgrade->Key, upgrade->ToSaveData());
    _events.OnUpgradeChanged.Raise({upgrade->Key, upgrade});
}
void UpgradesService::IncreaseOrUnlockUpgrade(const std::string& key) {
    const auto upgrade = GetUpgrade(key);
    if (!upgrade) return;
    upgrade->IsLocked ? Unlock(*upgrade) : IncreaseLevel(*upgrade);
    Changed(upgrade);
}
void UpgradesService::FastForwardUpgradeTo(const std::string& key, int level) {
    const auto upgrade = GetUpgrade(key);
    if (!upgrade) return;
    if (upgrade->IsLocked) Unlock(*upgrade);
    while (upgrade->Level < std::min(level, upgrade->MaxLevel())) IncreaseLevel(*upgrade);
    Changed(upgrade);
}
void UpgradesService::ResetAllUpgrades() {
    for (const auto& upgrade : _upgrades) {
        _repository.Save(upgrade->Key, {});
        upgrade->LoadSavedData({});
    }
}

// ---- money

bool UpgradePurchaseService::CanBuyUpgrade(const Upgrade& upgrade) const {
    const auto& prices = upgrade.GetNextUpgradeCost().Prices;
    return !upgrade.IsAtMaxLevel() && !prices.IsEmpty() && _wallet.HasEnoughCurrency(prices);
}
bool UpgradePurchaseService::HaveEnoughCurrencyForUpgrade(const Upgrade& upgrade, const std::string& currency) const {
    return _wallet.HasEnoughCurrency(currency, upgrade.GetNextUpgradeCost().Prices.Get(currency));
}
void UpgradePurchaseService::SpendCurrency(const std::string& currency, double amount) {
    _events.OnCurrencyUsed.Raise(ResourceUsedEvent(currency, amount));
}
void UpgradePurchaseService::SpendCurrencyForUpgrade(const Upgrade& upgrade) {
    for (const auto& [currency, amount] : upgrade.GetNextUpgradeCost().Prices) SpendCurrency(currency, amount);
}
bool UpgradePurchaseService::Buy(const Upgrade& upgrade) {
    if (!CanBuyUpgrade(upgrade)) return false;
    SpendCurrencyForUpgrade(upgrade);
    _upgrades.IncreaseOrUnlockUpgrade(upgrade.Key);
    return true;
}
UpgradeButtonState UpgradePurchaseService::GetUpgradeButtonState(const Upgrade& upgrade) const {
    const UpgradeUnlockData& unlock = upgrade.UnlockData;
    if (unlock.PrevUpgradeKey != UpgradeUnlockData::None) {
        const auto previous = _upgrades.GetUpgrade(unlock.PrevUpgradeKey);
        if (!previous || previous->Level < unlock.PrevUpgradeLvlToTease) return UpgradeButtonState::Hidden;
        if (previous->Level < unlock.PrevUpgradeLvlToActive) return UpgradeButtonState::Teased;
    }
    return upgrade.IsAtMaxLevel() ? UpgradeButtonState::Maxed : UpgradeButtonState::Active;
}
bool UpgradePurchaseService::CanBuyAnyUpgradeInGroup(std::string_view group) const {
    for (const auto& upgrade : _upgrades.GetAllUpgrades()) {
        if (upgrade->GroupKey != group || GetUpgradeButtonState(*upgrade) != UpgradeButtonState::Active ||
            !CanBuyUpgrade(*upgrade))
            continue;
        Log::Info(Format("Can buy upgrade {0} in group {1}", {upgrade->Key, group}));
        return true;
    }
    return false;
}
bool UpgradePurchaseService::CanBuyAnyUpgradeInAnyGroup() const {
    for (const UpgradeGroup group : ValuesOf<UpgradeGroup>())
        if (CanBuyAnyUpgradeInGroup(NameOf(group))) return true;
    return false;
}
void UpgradePurchaseService::SilentlyMaxUpgrade(const Upgrade& upgrade) {
    OrderedMap<std::string, double> sum;
    int levels = 0;
    for (int level = upgrade.Level + 1; level <= upgrade.MaxLevel(); level++, levels++) {
        const auto& prices = upgrade.GetUpgradeCost(level).Prices;
        const bool isAffordable = std::all_of(prices.begin(), prices.end(), [&](const auto& price) {
            return _wallet.HasEnoughCurrency(price.first, sum.Get(price.first) + price.second);
        });
        if (!isAffordable) break;
        for (const auto& [currency, amount] : prices)
            if (amount > 0) sum[currency] += amount;
    }
    for (const auto& [currency, amount] : sum) SpendCurrency(currency, amount);
    _upgrades.FastForwardUpgradeTo(upgrade.Key, upgrade.Level + levels);
}

// ---- bands

const std::vector<int>& UpgradeThresholdService::Of(const std::string& key) const {
    const auto found = _thresholds.find(key);
    if (found == _thresholds.end()) throw std::out_of_range("there are no thresholds for " + key);
    return found->second;
}
int UpgradeThresholdService::GetStarsCount(const std::string& key, int level) const {
    return int(std::count_if(Of(key).begin(), Of(key).end(), [level](int threshold) { return threshold <= level; }));
}
int UpgradeThresholdService::GetPreviousThreshold(const std::string& key, int level) const {
    const int stars = GetStarsCount(key, level);
    return stars ? Of(key)[size_t(stars) - 1] : 0;
}
int UpgradeThresholdService::GetMaxDisplayLevel(const std::string& key, int level) const {
    const std::vector<int>& thresholds = Of(key);
    size_t i = 0;
    while (i < thresholds.size() && thresholds[i] <= level) i++;
    if (level == thresholds.back())
        i = thresholds.size() - 1;
    else if (i == thresholds.size())
        i = 0;
    return i ? thresholds[i] - thresholds[i - 1] : thresholds[0];
}
int UpgradeThresholdService::GetCurrentDisplayLevel(const std::string& key, int level) const {
    if (level == Of(key).back()) return GetMaxDisplayLevel(key, level);
    return level - GetPreviousThreshold(key, level);
}

void UpgradesAnalyticsController::Initialize() {
    _changed = _events.OnUpgradeChanged.Subscribe([this](const UpgradeChangedEvent& event) {
        const int level = event.Upgrade->Level;
        if (level > 10 && level % 5 != 0) return;
        _sender.RecordEvent("upgrade_skill_tree",
                            {{"id", event.Key}, {"level", level}, {"mode", _mode.GetCurrentGameMode()}});
    });
}

void InstallUpgrades(Container& container) {
    container.Bind<UpgradesRepository>().As<IUpgradesRepository>();
    container.Bind<UpgradesConfigurationsAsset>().As<IUpgradesConfigurations>();
    container.Bind<UpgradesEvents>();
    container.Bind<UpgradesService>();
    container.Bind<UpgradeThresholdService>();
    container.Bind<UpgradePurchaseService>();
}
void InstallUpgradesAnalytics(Container& container) { container.Bind<UpgradesAnalyticsController>(); }
