#pragma once
#include "economy/rewards/Rarity.h"
#include "engine/core/Stream.h"
#include "power/equipment/Loadout.h"

/// In merges a token stands for any item of its rarity and kind. Taking items apart gives tokens.
struct MergeToken {
    ::Rarity Rarity;
    std::string Type;
    bool IsToken(::Rarity rarity, std::string_view type) const { return Rarity == rarity && Type == type; }
};
using MergeTokenRef = std::shared_ptr<MergeToken>;

/// All that the player owns, in the order in which it came. Only the equipment service changes it.
class Equipment {
public:
    std::vector<ItemRef> Items, PowerModules;
    std::vector<MergeTokenRef> MergeTokenCollection;

    /// Gear first, then modules.
    std::vector<ItemRef> GetAllItems() const;
    void AddItem(ItemRef item) { ListOf(item->Type).push_back(std::move(item)); }
    /// This very object; its slot is another matter.
    void RemoveItem(const ItemRef& item) { std::erase(ListOf(item->Type), item); }
    bool Owns(const ItemRef& item) const;
    /// The first with this id; null when there is none.
    ItemRef GetItem(std::string_view slotGroupType, std::string_view itemId) const;

private:
    const std::vector<ItemRef>& ListOf(std::string_view type) const {
        return type == Loadout::PowerModulesKey ? PowerModules : Items;
    }
    std::vector<ItemRef>& ListOf(std::string_view type) {
        return type == Loadout::PowerModulesKey ? PowerModules : Items;
    }
};

struct EquipmentChangedEvent {
    ItemRef Item;
};
class EquipmentEvents {
public:
    Subject<EquipmentChangedEvent> OnItemEquipped, OnItemUnequipped;
    /// Items came, or were merged.
    Subject<> OnEquipmentChanged;
    Subject<const SlotGroup*> OnSlotGroupUpgraded;
    Subject<> OnItemsMarkedAsViewed;
};

/// What the rest of the game asks of the player's equipment. Those who also change it take EquipmentService.
class IEquipmentService {
public:
    virtual ~IEquipmentService() = default;
    virtual const ::Equipment& Equipment() const = 0;
    virtual ::Loadout& Loadout() = 0;
    /// An empty record for an id that the catalogue lacks.
    virtual const ItemData& GetItemData(std::string_view id) const = 0;
    virtual void AddItem(ItemRef item) = 0;

    /// New, and nobody's yet.
    ItemRef CreateItemInstance(std::string_view id) const { return std::make_shared<Item>(GetItemData(id)); }
    const std::string& GetItemGroupId(std::string_view id) const { return GetItemData(id).ItemGroupId; }
    const std::string& GetItemFamilyId(std::string_view id) const { return GetItemData(id).ItemFamilyId; }
};
