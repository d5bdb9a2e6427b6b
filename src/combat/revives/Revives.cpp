#include "combat/revives/Revives.h"

void ReviveService::Revive() {
    SetRevivesUsed(GetRevivesUsed() + 1);
    OnRevive.Raise();
}

int ReviveService::GetBonus() const {
    int bonus = 0;
    for (const auto& [source, amount] : _bonusFreeRevives) bonus += amount;
    return bonus;
}

void InstallRevives(Container& container) { container.Bind<ReviveService>(); }
