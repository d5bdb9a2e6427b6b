#pragma once
#include "engine/ui/Cards.h"
#include "power/ships/ShipStatService.h"
#include "power/ships/ShipViews.h"
#include "ui/popups/PopupService.h"
#include "ui/widgets/Widgets.h"

class IItemStats;

// What all screens of ships share.

/// One ship in its light: name, rarity, stars, and what is built into it.
class ShipPanelView : public Component {
public:
    Label *title = nullptr, *rarity = nullptr, *passive = nullptr;
    Image *ship = nullptr, *light = nullptr, *ring = nullptr;
    ShipStarsView* stars = nullptr;
    ItemCard *weapon = nullptr, *ability = nullptr;
    Element *weaponPlace = nullptr, *abilityPlace = nullptr, *slots = nullptr;
    FIELDS(title, rarity, passive, ship, light, ring, stars, weapon, ability, weaponPlace, abilityPlace, slots)
    NEEDS(_popups, _ships, _colours, _items, _itemStats)
    void OnCreated() override;
    void Redraw(const ShipData& shipData);

private:
    std::string PassiveStats() const;
    PopupService* _popups = nullptr;
    ConfigReference<ShipViewConfig>* _ships = nullptr;
    ConfigReference<ShipRarityColorConfig>* _colours = nullptr;
    ConfigReference<EquipmentViewConfig>* _items = nullptr;
    IItemStats* _itemStats = nullptr;
    const ShipData* _ship = nullptr;
    Subscriptions _taps;
};

/// Level, damage, health and defence. A tap on one explains it.
class ShipMainStatsView : public Component {
public:
    Button *level = nullptr, *damage = nullptr, *health = nullptr, *defence = nullptr;
    bool showsGain = false;  // of the next level
    FIELDS(level, damage, health, defence, showsGain)
    NEEDS(_ships)
    void OnCreated() override;
    void Redraw(const ShipData& ship);

private:
    void ShowStat(Button& place, const ShipData& ship, ShipStatType type);
    ConfigReference<ShipViewConfig>* _ships = nullptr;
    Subscriptions _taps;
};

void RegisterShipPanels();
