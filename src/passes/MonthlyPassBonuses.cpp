#include "combat/perks/Rerolls.h"
#include "combat/revives/Revives.h"
#include "modes/hub/AdventureRewards.h"
#include "passes/MonthlyPass.h"
#include "power/stats/ShipStatsProxy.h"

// What the cards add, for as long as their scene lives. A card that is bought helps at once.

namespace {
constexpr const char* Source = "MonthlyPass";
using enum MonthlyPassBonusType;

class BonusStatsApplierService {
public:
    BonusStatsApplierService(MonthlyPassService& cards, IShipStatsProxy& ship) : _cards(cards), _ship(ship) {}
    void Initialize() {
        Apply();
        _changed = _cards.OnChanged.Subscribe([this] { Apply(); });
    }
    void Dispose() { _changed.End(); }

private:
    void Apply() {
        _ship.RemoveResourceIncomeStatBonus(Source);
        if (const double income = _cards.GetBonusAmount(ResourceIncome); income > 0)
            _ship.AddResourceIncomeStatBonus(Source, income);
    }
    MonthlyPassService& _cards;
    IShipStatsProxy& _ship;
    Subscription _changed;
};

class BonusAdventureTicketsApplierService {
public:
    BonusAdventureTicketsApplierService(MonthlyPassService& cards, AdventuresBonusContainer& fights)
        : _cards(cards), _fights(fights) {}
    void Initialize() {
        Apply();
        _changed = _cards.OnChanged.Subscribe([this] { Apply(); });
    }
    void Dispose() { _changed.End(); }

private:
    void Apply() {
        _fights.SetBonusTicketAmount(Source, int(_cards.GetBonusAmount(BonusAdventureTickets)));
        _fights.IsX2TimeScaleBonusAvailable = _cards.GetBonusAmount(AdventureTimeScale) > 0;
    }
    MonthlyPassService& _cards;
    AdventuresBonusContainer& _fights;
    Subscription _changed;
};

/// Free revives and rerolls of a run.
class BonusRunApplierService {
public:
    BonusRunApplierService(MonthlyPassService& cards, IReviveService& revives, GameplayPerkRerollService& rerolls)
        : _cards(cards), _revives(revives), _rerolls(rerolls) {}
    void Initialize() {
        Apply();
        _changed = _cards.OnChanged.Subscribe([this] { Apply(); });
    }
    void Dispose() { _changed.End(); }

private:
    void Apply() {
        _revives.RemoveBonusMaxReviveAmount(Source);
        _rerolls.RemoveBonusFreeReroll(Source);
        if (const int revives = int(_cards.GetBonusAmount(FreeRevive)))
            _revives.AddBonusMaxReviveAmount(Source, revives);
        if (const int rerolls = int(_cards.GetBonusAmount(FreePerkReroll)))
            _rerolls.AddBonusFreeReroll(Source, rerolls);
    }
    MonthlyPassService& _cards;
    IReviveService& _revives;
    GameplayPerkRerollService& _rerolls;
    Subscription _changed;
};
}  // namespace

void InstallMonthlyPassStats(Container& container) { container.Bind<BonusStatsApplierService>(); }
void InstallMonthlyPassTickets(Container& container) { container.Bind<BonusAdventureTicketsApplierService>(); }
void InstallMonthlyPassRun(Container& container) { container.Bind<BonusRunApplierService>(); }
