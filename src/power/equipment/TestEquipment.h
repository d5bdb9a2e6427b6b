#pragma once
#include "power/equipment/Equipment.h"

/// For tests of those who read the equipment: items with whatever stats a test gives them.
struct TestEquipment : IEquipmentService, IItemStats, Loadout {
    std::vector<SlotGroup> groups;
    OrderedMap<std::string, ItemLevelData> stats;  // the same at every level
    std::vector<ItemRef> added;
    ItemData known;

    TestEquipment() {
        for (const ItemType type : ValuesOf<ItemType>()) {
            SlotGroup& group = groups.emplace_back();
            group.Type = NameOf(type);
            for (int i = 0; i < 2; i++) group.Slots.push_back({i, group.Type, nullptr});
        }
    }
    void Equip(std::string_view type, int slot, const std::string& id, OrderedMap<StatType, double> values) {
        stats[id].Stats = std::move(values);
        ItemData data;
        data.Id = id;
        for (SlotGroup& group : groups)
            if (group.Type == type) group.Slots[size_t(slot)].Item = std::make_shared<Item>(data);
    }

    const SlotGroup& GetSlotGroup(std::string_view type) const override {
        for (const SlotGroup& group : groups)
            if (group.Type == type) return group;
        throw std::out_of_range("no such group");
    }
    std::vector<const SlotGroup*> GetAllSlotGroups(std::span<const std::string_view> ignored) const override {
        std::vector<const SlotGroup*> all;
        for (const SlotGroup& group : groups)
            if (std::find(ignored.begin(), ignored.end(), group.Type) == ignored.end()) all.push_back(&group);
        return all;
    }
    void SetActiveSlots(std::string_view type, int amount) override {
        for (SlotGroup& group : groups)
            for (Slot& slot : group.Slots)
                if (group.Type == type && slot.Index >= amount) slot.Item = nullptr;
    }

    ::Loadout& Loadout() override { return *this; }
    const ItemData& GetItemData(std::string_view) const override { return known; }
    void AddItem(ItemRef item) override { added.push_back(std::move(item)); }

    const ItemLevelData& GetLevelStats(std::string_view itemId, int) const override {
        static const ItemLevelData none;
        const ItemLevelData* found = stats.Find(itemId);
        return found ? *found : none;
    }
    OrderedMap<StatType, double> GetStatSum(std::span<const SlotGroup* const> of) const override {
        OrderedMap<StatType, double> sum;
        for (const SlotGroup* group : of)
            for (const Slot& slot : group->Slots)
                if (slot.Item)
                    for (const auto& [type, value] : GetLevelStats(slot.Item->Id, 0).Stats) sum[type] += value;
        return sum;
    }
};
