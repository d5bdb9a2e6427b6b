#pragma once
#include "app/config/ConfigReference.h"
#include "engine/draw/Palette.h"
#include "engine/ui/Cards.h"
#include "power/equipment/ItemViews.h"

struct GameMode;
class IEquipmentService;
class IWeaponEvents;
class Scenes;
class ShipStatService;
class Templates;
class Weapon;
struct EnergyStateChangedEvent;

ENUM(WeaponEnergyState, NotAssigned, Charging, Active)

/// One weapon of the ship: how full it is, and whether it fires. A tap tells what that means.
class WeaponEnergyView : public Component {
public:
    ItemCard* card = nullptr;
    Bar* energy = nullptr;
    Element *firing = nullptr, *firingText = nullptr;  // shown while it fires
    Colour charging = Palette::Ion, discharging = Colour::Hex(0xFFE14D);
    FIELDS(card, energy, firing, firingText, charging, discharging)
    NEEDS(_events, _equipment, _views, _mode)

    void Init(const std::string& weaponId, int slotIndex);
    WeaponEnergyState State() const { return _state; }
    void OnUpdate() override;

private:
    void OnStateChanged(const EnergyStateChangedEvent& event);
    void ShowFiring(bool isFiring);
    void ShowTooltip() const;
    IWeaponEvents* _events = nullptr;
    IEquipmentService* _equipment = nullptr;
    ConfigReference<EquipmentViewConfig>* _views = nullptr;
    const GameMode* _mode = nullptr;
    const Weapon* _weapon = nullptr;
    WeaponEnergyState _state = WeaponEnergyState::NotAssigned;
    Subscriptions _subscriptions;
};

/// All weapons that the ship carries, its own one first.
class WeaponEnergyListView : public Component {
public:
    std::string gauge = "WeaponEnergyView";
    FIELDS(gauge)
    NEEDS(_ships, _equipment, _templates, _scenes)
    void OnStart() override;

private:
    ShipStatService* _ships = nullptr;
    IEquipmentService* _equipment = nullptr;
    Templates* _templates = nullptr;
    Scenes* _scenes = nullptr;
};
