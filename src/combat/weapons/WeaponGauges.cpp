#include "combat/weapons/WeaponGauges.h"

#include "app/shell/GameMode.h"
#include "combat/weapons/CarriedWeapons.h"
#include "combat/weapons/WeaponPresenter.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Texts.h"
#include "power/equipment/Equipment.h"
#include "power/ships/ShipStatService.h"
#include "ui/feedback/Toasts.h"

void WeaponEnergyView::Init(const std::string& weaponId, int slotIndex) {
    _subscriptions.Clear();
    card->Show((*_views)->GetDataByItemId(weaponId).EquipmentSprite, NameOf(_equipment->GetItemData(weaponId).Rarity));
    energy->value = 1;
    ShowFiring(false);
    _subscriptions += _events->OnEnergyStateChangedEvent.Subscribe([this, slotIndex](const EnergyStateChangedEvent& e) {
        if (e.SlotIndex == slotIndex) OnStateChanged(e);
    });
    _subscriptions += card->clicked.Subscribe([this] { ShowTooltip(); });
}

void WeaponEnergyView::OnStateChanged(const EnergyStateChangedEvent& event) {
    _weapon = event.Weapon;
    _state = _weapon->IsActive ? WeaponEnergyState::Active : WeaponEnergyState::Charging;
    energy->colour = _weapon->IsActive ? discharging : charging;
    ShowFiring(_weapon->IsActive);
}
void WeaponEnergyView::ShowFiring(bool isFiring) {
    firing->SetActive(isFiring);
    firingText->SetActive(isFiring);
}

void WeaponEnergyView::OnUpdate() {
    if (_weapon) energy->value = float(_weapon->Energy.Get() / _weapon->MaxEnergy);
}

void WeaponEnergyView::ShowTooltip() const {
    const bool isActive = _state == WeaponEnergyState::Active;
    const char* key = isActive           ? "GAMEPLAY_WEAPON_ACTIVE"
                      : _mode->hasPlanet ? "GAMEPLAY_WEAPON_RELOAD"
                                         : "GAMEPLAY_WEAPON_CHARGES";  // with time, where there are no stones
    ToastHelper::OnToastNotificationShow().Raise({Texts::Get(key), 2.5, {}, {}, {}});
}

void WeaponEnergyListView::OnStart() {
    for (const CarriedWeapon& weapon : GetCarriedWeapons(*_equipment, _ships->GetSelectedShipData())) {
        auto& view = _templates->Instantiate<WeaponEnergyView>(gauge, Owner(), _scenes->Services());
        view.Init(weapon.id, weapon.slotIndex);
        if (!weapon.item) view.Owner().SetSiblingIndex(0);
    }
}
