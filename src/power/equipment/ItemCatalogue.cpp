#include "power/equipment/ItemCatalogue.h"

#include "app/sheets/ItemsConfig.h"
#include "economy/wallet/CurrencyTypes.h"

ItemConfigurationsAsset::ItemConfigurationsAsset() {
    const auto gear = LoadSheet<ItemsConfig_ItemBase>();
    const auto modules = LoadSheet<PowerModulesConfig_ItemBase>();
    _items.reserve(gear.item_id.size() + modules.item_id.size());
    for (size_t i = 0; i < gear.item_id.size(); i++)
        _items.push_back({gear.item_id[i], gear.item_type[i], gear.tier[i],
                          Named<Rarity>(gear.rarity[i], ItemsConfig_ItemBase::SheetName), gear.item_group_id[i], false,
                          gear.item_family_id[i]});
    for (size_t i = 0; i < modules.item_id.size(); i++)
        _items.push_back({modules.item_id[i], modules.item_type[i], 0,
                          Named<Rarity>(modules.rarity[i], PowerModulesConfig_ItemBase::SheetName),
                          modules.item_group_id[i], false, modules.item_group_id[i]});
    for (const ItemData& item : _items) {
        if (!Parse<ItemType>(item.Type)) throw DataError(Format("{0} is of no type: {1}", {item.Id, item.Type}));
        if (!_byId.emplace(item.Id, &item).second) throw DataError("There are two items " + item.Id);
    }
}
const ItemData& ItemConfigurationsAsset::GetItemData(std::string_view id) const {
    static const ItemData none;
    const auto found = _byId.find(id);
    return found == _byId.end() ? none : *found->second;
}

SlotConfigurationAsset::SlotConfigurationAsset() {
    const auto rows = LoadSheet<ItemsConfig_UpgradePrices>();
    constexpr std::string_view sheet = ItemsConfig_UpgradePrices::SheetName;
    const auto currency = [&](const std::string& id) {
        if (id != "Coins") Named<ResourceType>(id, sheet);
        return id;
    };
    for (size_t i = 0; i < rows.item_type.size(); i++) {
        const std::string& type = rows.item_type[i];
        if (Named<ItemType>(type, sheet) == ItemType::PowerModules)
            throw DataError(Format("{0}: modules have no levels, row {1}", {sheet, i + 2}));
        std::vector<Prices>& levels = _prices[type];
        if (rows.item_level[i] != int(levels.size()) + 1)
            throw DataError(Format("{0}: {1} has no level {2}, row {3}", {sheet, type, levels.size() + 1, i + 2}));
        levels.push_back(PairsOf<std::string>(rows.item_upgrade_prices[i], sheet, currency));
    }
}
const ISlotUpgradePricesConfiguration::Prices* SlotConfigurationAsset::GetSlotUpgradePrice(std::string_view slotGroup,
                                                                                           int level) const {
    const auto* levels = _prices.Find(slotGroup);
    return levels && level >= 1 && size_t(level) <= levels->size() ? &(*levels)[size_t(level) - 1] : nullptr;
}
OrderedMap<std::string, int> SlotConfigurationAsset::GetMaxLevelPerSlot() const {
    OrderedMap<std::string, int> levels;
    for (const auto& [type, prices] : _prices) levels[type] = int(prices.size());
    return levels;
}
