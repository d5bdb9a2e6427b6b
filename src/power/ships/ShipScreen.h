#pragma once
#include "engine/ui/Scroll.h"
#include "power/ships/ShipPanels.h"
#include "ui/popups/Popup.h"

/// The card of one ship in the list of all.
class SelectShipSlot : public Component {
public:
    Image *icon = nullptr, *locked = nullptr, *equipped = nullptr, *canUpgrade = nullptr;
    FIELDS(icon, locked, equipped, canUpgrade)
    NEEDS(_ships)
    void Init(const ShipData& ship, const ShipViewData& view, std::function<void(const ShipData&)> onClick);
    void SetSelected(bool isSelected) { Get<ItemCard>()->state = isSelected ? CardState::Selected : CardState::Open; }

private:
    ShipStatService* _ships = nullptr;
    Subscription _click;
};

/// All ships, and what can be done with the one that is looked at: fly it, buy it, or learn where it comes from.
class EquipmentSelectShipView : public Component {
public:
    ShipPanelView* panel = nullptr;
    ShipMainStatsView* mainStats = nullptr;
    CardList* ships = nullptr;
    Button *equip = nullptr, *alreadyEquipped = nullptr, *buyForGems = nullptr, *upgrade = nullptr;
    Element* origin = nullptr;
    Label* originText = nullptr;
    FIELDS(panel, mainStats, ships, equip, alreadyEquipped, buyForGems, upgrade, origin, originText)
    NEEDS(_popups, _service, _events, _views)
    void OnCreated() override;

private:
    void SortShipSlots();
    void OnSlotSelected(const ShipData& ship);
    void RedrawButtonStates();
    void BuyWithGems();
    PopupService* _popups = nullptr;
    ShipStatService* _service = nullptr;
    IShipStatEvents* _events = nullptr;
    ConfigReference<ShipViewConfig>* _views = nullptr;
    std::vector<const ShipData*> _order;
    const ShipData* _selected = nullptr;
    Subscriptions _subscriptions;
};

class ShipsPopupView : public Popup {
public:
    PopupName GetPopupName() const override { return PopupName::Ships; }
};

/// The way in, with the ship that flies on it.
class OpenShipsButton : public Component {
public:
    Image* flown = nullptr;
    FIELDS(flown)
    NEEDS(_popups, _ships, _events, _views)
    void OnCreated() override;

private:
    void Redraw();
    PopupService* _popups = nullptr;
    ShipStatService* _ships = nullptr;
    IShipStatEvents* _events = nullptr;
    ConfigReference<ShipViewConfig>* _views = nullptr;
    Subscriptions _subscriptions;
};

/// A new ship shows itself.
class ShipRewardPopupView : public Popup {
public:
    Label *shipName = nullptr, *description = nullptr;
    Image *ship = nullptr, *rays = nullptr;
    Button* continueButton = nullptr;
    FIELDS(shipName, description, ship, rays, continueButton)
    NEEDS(_popups, _ships, _views, _colours)
    PopupName GetPopupName() const override { return PopupName::ShipReward; }
    bool EndsPrompts() const override { return true; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
    ShipStatService* _ships = nullptr;
    ConfigReference<ShipViewConfig>* _views = nullptr;
    ConfigReference<ShipRarityColorConfig>* _colours = nullptr;
};
void RegisterShipScreen();
