#pragma once
#include "power/equipment/ItemCards.h"
#include "ui/popups/Popup.h"

class EquipmentGradeSkillSlot;
class PlayerWalletService;
class PriceSlotView;
class ShipStatService;
class StatLineView;
class StatProxyService;
struct SharedRarityColorConfig;

/// One of the player's items: what it does at the level of its slot, and all that can be done with it.
class EquipmentItemPopup : public Popup {
public:
    EquipmentCardView* card = nullptr;
    Label *title = nullptr, *description = nullptr, *rarity = nullptr, *slotLevel = nullptr;
    Image* rarityBack = nullptr;
    Element *stats = nullptr, *bonuses = nullptr, *bonusTitle = nullptr, *prices = nullptr, *priceLines = nullptr,
            *maxed = nullptr;
    Button *equip = nullptr, *unequip = nullptr, *maxLevel = nullptr, *levelUp = nullptr;
    FIELDS(card, title, description, rarity, slotLevel, rarityBack, stats, bonuses, bonusTitle, prices, priceLines,
           maxed, equip, unequip, maxLevel, levelUp)
    NEEDS(_popups, _equipment, _events, _upgrades, _wallet, _proxies, _views, _statViews, _colours, _templates,
          _services)
    PopupName GetPopupName() const override { return PopupName::EquipmentItem; }
    void Show(const PopupParameters* parameters) override;

private:
    void Redraw();
    void RedrawStats();
    void RedrawPrices();
    void LevelUp(bool asFarAsPossible);
    bool CanLevelUp() const { return _isInsideSlot && _showsButtons && !_group->IsMaxLevel(); }
    PopupService* _popups = nullptr;
    EquipmentService* _equipment = nullptr;
    IEquipmentEvents* _events = nullptr;
    SlotGroupUpgradeService* _upgrades = nullptr;
    PlayerWalletService* _wallet = nullptr;
    StatProxyService* _proxies = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemStatDisplayConfig>* _statViews = nullptr;
    ConfigReference<SharedRarityColorConfig>* _colours = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;

    ItemRef _item;
    EquipWish _onEquip;
    const SlotGroup* _group = nullptr;
    bool _isInsideSlot = false, _showsButtons = false;
    std::vector<StatLineView*> _statLines;
    std::vector<PriceSlotView*> _priceLines;
};

/// What an item gains at one rarity; locked until it has it.
class EquipmentGradeSkillSlot : public Component {
public:
    ::Rarity grade = ::Rarity::Rare;
    Image *mark = nullptr, *lock = nullptr;
    Label *description = nullptr, *rarity = nullptr;
    Colour active = Colour::Hex(0xFFF4E0), inactive = Colour::Hex(0x7C90A6);
    FIELDS(grade, mark, lock, description, rarity, active, inactive)
    NEEDS(_views, _colours)
    /// Hides itself where the rarity brings nothing.
    void Init(const Item& item);

private:
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<SharedRarityColorConfig>* _colours = nullptr;
};

// ---- the weapon that belongs to a ship

struct BuiltInWeaponPopupParameters : PopupParameters {
    BuiltInWeaponPopupParameters(std::string id, ItemType type, int level)
        : Id(std::move(id)), Type(type), Level(level) {}
    std::string Id;
    ItemType Type;
    int Level;
};
class BuiltInWeaponPopupView : public Popup {
public:
    ItemCard* card = nullptr;
    Label *title = nullptr, *description = nullptr;
    Element* stats = nullptr;
    FIELDS(card, title, description, stats)
    NEEDS(_proxies, _views, _statViews, _templates, _services)
    PopupName GetPopupName() const override { return PopupName::BuiltInWeapon; }
    void Show(const PopupParameters* parameters) override;

private:
    StatProxyService* _proxies = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    ConfigReference<ItemStatDisplayConfig>* _statViews = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
};
/// Its place on the equipment screen.
class BuiltInWeaponSlot : public Component {
public:
    ItemCard* weapon = nullptr;
    Button* noWeapon = nullptr;
    FIELDS(weapon, noWeapon)
    NEEDS(_ships, _popups, _views)
    void OnCreated() override;
    void SetWeapon(const std::string& weaponId);
    void SetLocked();

private:
    ShipStatService* _ships = nullptr;
    PopupService* _popups = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    std::string _weaponId;
    Subscriptions _taps;
};
void RegisterItemPopups();
