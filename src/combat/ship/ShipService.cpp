
#include "combat/ship/ShipService.h"
#include "combat/ship/IShipView.h"
#include "combat/ship/ShipPresenter.h"
#include "power/ships/ShipStatService.h"

void ShipService::RegisterShip(ShipPresenter& ship) {
    _ship = &ship;
    _died = _events.OnShipDied.Subscribe([this](const ShipDiedEvent&) { _shipRepository.IncrementDeathCount(); });
}

void ShipService::RegisterShipView(IShipView& shipView) {
    _shipView = &shipView;
    _transform = shipView.GetTransform();
}

void ShipService::UnregisterShip() {
    _ship = nullptr;
    _shipView = nullptr;
    _transform = {};
    _died.End();
}

double ShipService::GetShipHealth() const { return _ship ? _ship->GetShipHealth() : 0; }
double ShipService::GetShipMaxHealth() const { return _ship ? _ship->GetShipMaxHealth() : 0; }
double ShipService::GetShipShield() const { return _ship ? _ship->GetShipShield() : 0; }
int ShipService::GetDeathCount() const { return _shipRepository.GetDeathCount(); }
void ShipService::RestoreShipHealth() {
    if (_ship) _ship->RestoreShipHealth();
}

void InstallShipGame(Container& container) {
    container.Bind<ShipGameEvents>();
    container.Bind<ShipService>();
}
