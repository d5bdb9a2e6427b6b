#include "power/equipment/ItemPopups.h"

#include "economy/rewards/RarityViews.h"
#include "economy/wallet/PriceViews.h"
#include "economy/wallet/Wallet.h"
#include "engine/ui/Texts.h"
#include "power/equipment/SlotGroupUpgrades.h"
#include "power/ships/ShipStatService.h"
#include "power/stats/PowerViews.h"
#include "power/stats/ShipStatsProxy.h"
#include "ui/audio/Audio.h"
#include "ui/feedback/Toasts.h"
#include "ui/texts/Localization.h"

namespace {
// ---- an item of the player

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
    EquipmentEvents* _events = nullptr;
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

void EquipmentItemPopup::Show(const PopupParameters* parameters) {
    const auto& wish = dynamic_cast<const EquipmentItemPopupParameters&>(*parameters);
    _item = wish.Item, _onEquip = wish.OnEquip, _showsButtons = wish.ShowButtons, _isInsideSlot = wish.IsInsideSlot;
    _group = &_equipment->Loadout().GetSlotGroup(_item->Type);
    card->Initialize(_item, {.isClickable = false, .showsNew = false});
    const EquipmentGroupViewData& view = (*_views)->GetDataByGroupId(_item->ItemGroupId);
    title->SetText(view.GetEquipmentName());
    description->SetText(view.GetEquipmentDescription());
    rarity->SetText(RarityExtensions::ToLocalizedString(_item->Rarity));
    rarity->SetColour((*_colours)->GetTextRarityColor(_item->Rarity));
    rarityBack->tint = (*_colours)->GetDarkRarityColor(_item->Rarity);
    bool hasBonus = false;
    for (EquipmentGradeSkillSlot* bonus : bonuses->Owner().GetAll<EquipmentGradeSkillSlot>()) {
        bonus->Init(*_item);
        hasBonus |= bonus->IsActive();
    }
    bonusTitle->SetActive(hasBonus);
    equip->SetActive(_showsButtons && !_item->IsEquipped);
    unequip->SetActive(_showsButtons && _item->IsEquipped);
    _subscriptions += equip->clicked.Subscribe([this] {
        _onEquip->Raise(_item);
        _popups->Hide(*this);
    });
    _subscriptions += unequip->clicked.Subscribe([this] {
        _equipment->UnequipItem(_item);
        _popups->Hide(*this);
    });
    _subscriptions += levelUp->clicked.Subscribe([this] { LevelUp(false); });
    _subscriptions += maxLevel->clicked.Subscribe([this] { LevelUp(true); });
    _subscriptions += _events->OnSlotGroupUpgraded.Subscribe([this](const SlotGroup*) { Redraw(); });
    Redraw();
    Popup::Show();
}

void EquipmentItemPopup::Redraw() {
    const bool canLevelUp = CanLevelUp();
    for (Button* button : {levelUp, maxLevel}) {
        button->SetActive(canLevelUp);
        button->SetMuted(!_upgrades->HaveEnoughResourcesToUpgrade(*_group));
    }
    prices->SetActive(canLevelUp);
    maxed->SetActive(_isInsideSlot && _group->CanLevel() && _group->IsMaxLevel());
    slotLevel->SetActive(_group->CanLevel());
    slotLevel->SetText(Format(Texts::Get(Keys::LevelDiff), {_group->Level + 1, _group->MaxLevel + 1}));
    RedrawStats();
    if (canLevelUp) RedrawPrices();
}

void EquipmentItemPopup::RedrawStats() {
    const auto& shown = (*_statViews)->GetStats(_item->Type);
    const IItemStatsProxy& values = _proxies->GetItemStatProxy();
    StatLineView::Fit(_statLines, shown.size(), *stats, *_templates, *_services);
    int lines = 0;
    for (size_t i = 0; i < shown.size(); i++) {
        const double now = values.GetStatValue(_item->Id, _group->Level, shown[i]);
        _statLines[i]->SetActive(now != 0);
        if (now == 0) continue;
        const double more = CanLevelUp() ? values.GetStatValue(_item->Id, _group->Level + 1, shown[i]) - now : 0;
        const std::string gain = more < 0.01 ? "" : "+" + StatsFormatter::GetFormatedStatValue(shown[i], more);
        const ItemStatData& view = (*_statViews)->GetItemStatData(shown[i]);
        _statLines[i]->Init(view.GetIcon(), view.GetName(), StatsFormatter::GetFormatedStatValue(shown[i], now), gain,
                            lines++);
    }
}

void EquipmentItemPopup::RedrawPrices() {
    size_t used = 0;
    for (const auto& [currency, amount] : _upgrades->GetUpgradePrices(*_group)) {
        if (used == _priceLines.size())
            _priceLines.push_back(
                &_templates->Instantiate<PriceSlotView>("PriceSlotView", priceLines->Owner(), *_services));
        _priceLines[used++]->Init(currency, amount, _wallet->GetCurrencyAmount(currency));
    }
    for (size_t i = 0; i < _priceLines.size(); i++) _priceLines[i]->SetActive(i < used);
}

void EquipmentItemPopup::LevelUp(bool asFarAsPossible) {
    if (!_upgrades->HaveEnoughResourcesToUpgrade(*_group))
        return ToastHelper::Refuse(Texts::Get(Keys::CurrencyNotEnoughResources));
    AudioHelper::Play("Upgrade");
    if (asFarAsPossible)
        _upgrades->MaxLevel(*_group);
    else
        _upgrades->IncrementLevel(*_group);
    _tweens->Punch(card->Owner(), 0.1f, 0.3);
}

void EquipmentGradeSkillSlot::Init(const Item& item) {
    const std::string text = (*_views)->GetDataByGroupId(item.ItemGroupId).GetEquipmentRarityBonusDescription(grade);
    SetActive(!text.empty());
    if (text.empty()) return;
    const bool isLocked = RarityExtensions::IsLowerThen(item.Rarity, grade);
    const Colour colour = (*_colours)->GetTextRarityColor(grade);
    description->SetText(text);
    description->SetColour(isLocked ? inactive : active);
    rarity->SetText(RarityExtensions::ToLocalizedString(grade));
    rarity->SetColour(colour);
    mark->tint = colour;
    mark->SetActive(!isLocked);
    lock->SetActive(isLocked);
}

// ---- the weapon that belongs to a ship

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

void BuiltInWeaponPopupView::Show(const PopupParameters* parameters) {
    const auto& weapon = dynamic_cast<const BuiltInWeaponPopupParameters&>(*parameters);
    const EquipmentGroupViewData& view = (*_views)->GetDataByGroupId(weapon.Id);
    title->SetText(view.GetEquipmentName());
    description->SetText(view.GetEquipmentDescription());
    card->Show(view.EquipmentSprite, NameOf(Rarity::Unique));
    card->level = Format(Texts::Get(Keys::LevelShort), {weapon.Level + 1});
    const auto& shown = (*_statViews)->GetStats(weapon.Type);
    std::vector<StatLineView*> lines;
    StatLineView::Fit(lines, shown.size(), *stats, *_templates, *_services);
    for (size_t i = 0; i < shown.size(); i++) {
        const ItemStatData& stat = (*_statViews)->GetItemStatData(shown[i]);
        const double value = _proxies->GetItemStatProxy().GetStatValue(weapon.Id, weapon.Level, shown[i]);
        lines[i]->Init(stat.GetIcon(), stat.GetName(), StatsFormatter::GetFormatedStatValue(shown[i], value), "",
                       int(i));
    }
    Popup::Show();
}
}  // namespace

void BuiltInWeaponSlot::OnCreated() {
    _taps += weapon->clicked.Subscribe([this] {
        _popups->Show(PopupName::BuiltInWeapon,
                      BuiltInWeaponPopupParameters(_weaponId, ItemType::Weapon,
                                                   _ships->GetSelectedShipData().GetBuiltinWeaponLevel()));
    });
    _taps += noWeapon->clicked.Subscribe([] { ToastHelper::Show(Texts::Get(Keys::WeaponSlotLocked)); });
}

void BuiltInWeaponSlot::SetWeapon(const std::string& weaponId) {
    _weaponId = weaponId;
    weapon->SetActive(true);
    noWeapon->SetActive(false);
    weapon->Show((*_views)->GetDataByGroupId(weaponId).EquipmentSprite, NameOf(Rarity::Unique));
    weapon->level = Format(Texts::Get(Keys::LevelShort), {_ships->GetSelectedShipData().GetBuiltinWeaponLevel() + 1});
}

void BuiltInWeaponSlot::SetLocked() {
    weapon->SetActive(false);
    noWeapon->SetActive(true);
}

void RegisterItemPopups() {
    Templates::Register<EquipmentItemPopup>("EquipmentItemPopup");
    Templates::Register<EquipmentGradeSkillSlot>("EquipmentGradeSkillSlot");
    Templates::Register<BuiltInWeaponPopupView>("BuiltInWeaponPopupView");
    Templates::Register<BuiltInWeaponSlot>("BuiltInWeaponSlot");
}
