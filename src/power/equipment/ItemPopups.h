#pragma once
#include "power/equipment/ItemCards.h"
#include "ui/popups/Popup.h"

class ShipStatService;

// ---- the weapon that belongs to a ship

struct BuiltInWeaponPopupParameters : PopupParameters {
    BuiltInWeaponPopupParameters(std::string id, ItemType type, int level)
        : Id(std::move(id)), Type(type), Level(level) {}
    std::string Id;
    ItemType Type;
    int Level;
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
