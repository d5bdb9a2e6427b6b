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
