#pragma once
#include "app/config/ConfigReference.h"
#include "engine/ui/Cards.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/ItemStats.h"
#include "power/equipment/ItemViews.h"
#include "ui/popups/PopupParameters.h"
#include "ui/popups/PopupService.h"

class SlotGroupUpgradeService;

/// The player wants to wear this one. Whoever shows the item decides what that means.
using EquipWish = std::shared_ptr<Subject<ItemRef>>;

/// Opens the window of one item.
struct EquipmentItemPopupParameters : PopupParameters {
    EquipmentItemPopupParameters(ItemRef item, EquipWish onEquip, bool showButtons, bool isInsideSlot)
        : Item(std::move(item)), OnEquip(std::move(onEquip)), ShowButtons(showButtons), IsInsideSlot(isInsideSlot) {}
    ItemRef Item;
    EquipWish OnEquip;
    bool ShowButtons, IsInsideSlot;  // only inside a slot can the slot's level be raised
};

/// Opens the window of something that another player wears.
struct ProfileItemPopupParameters : PopupParameters {
    ProfileItemPopupParameters(ItemRef item, ItemLevelData stats, double shipDamage, int level)
        : Item(std::move(item)), Stats(std::move(stats)), ShipDamage(shipDamage), Level(level) {}
    ItemRef Item;
    ItemLevelData Stats;  // at his level
    double ShipDamage;    // of his ship
    int Level;
    double GetStatValue(StatType stat) const { return Stats.GetShownStat(stat, ShipDamage); }
};

/// One item on its card. A tap opens its window.
class EquipmentCardView : public Component {
public:
    NEEDS(_popups, _views, _types)
    struct Use {
        bool isClickable = true, canEquip = true, showsNew = true, isInsideSlot = false;
        std::shared_ptr<const ProfileItemPopupParameters> profile = nullptr;  // it is another player's
    };
    void Initialize(ItemRef item, const Use& use);
    /// A merge token in place of an item. A tap tells what it is for.
    void SetMergeToken(const MergeToken& token);
    void MarkBetterThanEquipped(LoadoutComparison comparison);
    /// Null for a token.
    const ItemRef& Item() const { return _item; }
    ItemCard& Card() const { return *Get<ItemCard>(); }
    EquipWish OnTryItemEquip = std::make_shared<Subject<ItemRef>>();

private:
    void ShowNew(bool isAllowed);
    PopupService* _popups = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemsTypeViewConfig>* _types = nullptr;
    ItemRef _item;
    Subscription _click;
};

/// A place on the ship: with an item, empty, locked, or offered to a new item.
class SlotView : public Component {
public:
    ::ItemType itemType = ::ItemType::Weapon;
    EquipmentCardView* card = nullptr;
    Button *empty = nullptr, *locked = nullptr, *select = nullptr;
    FIELDS(itemType, card, empty, locked, select)
    NEEDS(_events, _upgrades, _types)
    void OnCreated() override;
    void Initialize(const SlotGroup& group, const Slot& slot);
    void SetLockedSlot() { ShowOnly(locked); }
    void SetItemSelect();
    Subject<>& OnSelect() const { return select->clicked; }

private:
    void ShowOnly(const Component* part);
    void Redraw();
    EquipmentEvents* _events = nullptr;
    SlotGroupUpgradeService* _upgrades = nullptr;
    ConfigReference<ItemsTypeViewConfig>* _types = nullptr;
    const SlotGroup* _group = nullptr;
    Subscriptions _taps;
    Subscription _upgraded;
};

/// Sorts a list of items: by rarity, and after a tap by type.
class EquipmentFilterButtonView : public Component {
public:
    void OnCreated() override;
    bool IsBefore(const Item& a, const Item& b) const {
        return _isByType ? IsBeforeByType(a, b) : IsBeforeByRarity(a, b);
    }
    // Only copies of one item are equal.
    static bool IsBeforeByRarity(const Item& a, const Item& b);
    static bool IsBeforeByType(const Item& a, const Item& b);
    Subject<> OnFilterChanged;

private:
    bool _isByType = false;
    Subscription _click;
};
void RegisterItemCards();
