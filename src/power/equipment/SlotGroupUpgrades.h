#pragma once
#include "power/equipment/ItemCatalogue.h"

class EquipmentService;
class EquipmentEvents;
class QuestCountersEvents;
class PlayerWalletService;

/// The player levels slot groups: whatever sits in one counts at its level.
class SlotGroupUpgradeService {
public:
    using Prices = SlotConfigurationAsset::Prices;
    SlotGroupUpgradeService(EquipmentService& equipment, SlotConfigurationAsset& prices, PlayerWalletService& wallet,
                            EquipmentEvents& events, QuestCountersEvents& counters)
        : _equipment(equipment), _prices(prices), _wallet(wallet), _events(events), _counters(counters) {}
    /// Of the next level; of the last one at the end.
    const Prices& GetUpgradePrices(const SlotGroup& slot) const;
    bool HaveEnoughResourcesToUpgrade(const SlotGroup& slot) const;
    /// Pays and raises by one. Nothing happens when the wallet cannot pay, or at the highest level.
    void IncrementLevel(const SlotGroup& slot);
    /// As far as the wallet allows.
    void MaxLevel(const SlotGroup& slot);

private:
    EquipmentService& _equipment;
    SlotConfigurationAsset& _prices;
    PlayerWalletService& _wallet;
    EquipmentEvents& _events;
    QuestCountersEvents& _counters;
};
