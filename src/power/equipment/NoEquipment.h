#pragma once
#include "power/chests/Chest.h"

/// Stands in until there is equipment: nobody owns any, and chests are empty.
class NoEquipment : public IEquipmentService, public IItemStats, public Loadout, public IChestGeneratorService {
public:
    ::Loadout& Loadout() override { return *this; }
    const ItemData& GetItemData(std::string_view id) const override {
        _asked.Id = id;
        return _asked;
    }
    void AddItem(ItemRef) override {}
    const SlotGroup& GetSlotGroup(std::string_view) const override { return _none; }
    std::vector<const SlotGroup*> GetAllSlotGroups(std::span<const std::string_view>) const override { return {}; }
    void SetActiveSlots(std::string_view, int) override {}
    const ItemLevelData& GetLevelStats(std::string_view, int) const override { return _row; }
    OrderedMap<StatType, double> GetStatSum(std::span<const SlotGroup* const>) const override { return {}; }
    Chest GetChestReward(const std::string& chestId, double) override { return Chest(chestId); }

private:
    mutable ItemData _asked;
    SlotGroup _none;
    ItemLevelData _row;
};
inline void InstallNoEquipment(Container& container) {
    container.Bind<EquipmentEvents>();
    container.Bind<NoEquipment>().As<IEquipmentService, IItemStats, IChestGeneratorService>();
}
