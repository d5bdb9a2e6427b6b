#include "power/equipment/SlotGroupUpgrades.h"

#include "economy/quests/QuestCounters.h"
#include "economy/wallet/Wallet.h"
#include "power/equipment/EquipmentService.h"

const SlotGroupUpgradeService::Prices& SlotGroupUpgradeService::GetUpgradePrices(const SlotGroup& slot) const {
    static const Prices none;
    const Prices* prices = _prices.GetSlotUpgradePrice(slot.Type, std::min(slot.Level + 1, slot.MaxLevel));
    return prices ? *prices : none;
}
bool SlotGroupUpgradeService::HaveEnoughResourcesToUpgrade(const SlotGroup& slot) const {
    return !slot.IsMaxLevel() && _wallet.HasEnoughCurrency(GetUpgradePrices(slot));
}

bool SlotGroupUpgradeService::CanUpgradeAnyUsedSlot() const {
    return std::ranges::any_of(_equipment.Loadout().GetEquippedSlotGroups(),
                               [this](const SlotGroup* slot) { return HaveEnoughResourcesToUpgrade(*slot); });
}

std::optional<MissingPrice> SlotGroupUpgradeService::FindScarcestPrice(const SlotGroup& slot) const {
    if (slot.IsMaxLevel()) return {};
    const std::vector<MissingPrice> missing = _wallet.GetMissing(GetUpgradePrices(slot));
    if (missing.empty()) return {};
    return *std::ranges::min_element(missing, {}, &MissingPrice::Share);
}

std::optional<MissingPrice> SlotGroupUpgradeService::FindNearestPrice() const {
    std::optional<MissingPrice> nearest;
    for (const SlotGroup* slot : _equipment.Loadout().GetEquippedSlotGroups()) {
        if (slot->IsMaxLevel()) continue;
        const auto scarcest = FindScarcestPrice(*slot);
        if (!scarcest) return {};
        if (!nearest || scarcest->Share() > nearest->Share()) nearest = scarcest;
    }
    return nearest;
}

void SlotGroupUpgradeService::IncrementLevel(const SlotGroup& slot) {
    if (slot.IsMaxLevel() || !_wallet.Pay(GetUpgradePrices(slot))) return;
    SlotGroup& group = _equipment.Loadout().GetSlotGroup(slot.Type);
    group.Level++;
    _events.OnSlotGroupUpgraded.Raise(&group);
    _equipment.SaveItems();
    _equipment.SaveLoadout();
    _counters.OnItemUpgraded.Raise(group.Type);
}
void SlotGroupUpgradeService::MaxLevel(const SlotGroup& slot) {
    while (HaveEnoughResourcesToUpgrade(slot)) IncrementLevel(slot);
}
