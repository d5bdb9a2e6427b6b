#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Container.h"
#include "engine/core/Stream.h"

class AdventuresBonusContainer;
class ITimerService;
class PlayerWalletEvents;
class PlayerWalletService;

/// A ticket that comes by itself. Films for more of them are counted in the save of its feature.
struct DailyTicket {
    ResourceType Ticket{};
    const char* TimerId = "";
    int PerDay = 2, FilmsPerDay = 2;
    std::function<int()> FilmsUsed;
    std::function<void(int)> SetFilmsUsed;
    int PerFilm = 1;
    bool IsOfAdventure = true;  // cards bring more of those
};

/// What stands where a ticket can be spent.
ENUM(TicketPanelState, None, Timer, Ad, Sweep)

/// Tops up tickets at the start of each day, never beyond its number: who saves them up has no more. A few others come
/// for films.
class DailyTicketService {
public:
    DailyTicketService(PlayerWalletService& wallet, PlayerWalletEvents& events, ITimerService& timers,
                       AdventuresBonusContainer& bonus)
        : _wallet(wallet), _events(events), _timers(timers), _bonus(bonus) {}
    /// From now on, for as long as the game runs; whoever never had these gets the first at once.
    void Begin(DailyTicket ticket);

    int Count(ResourceType ticket) const;
    int FilmsLeft(ResourceType ticket) const;
    bool HasAny(ResourceType ticket) const { return Count(ticket) > 0 || FilmsLeft(ticket) > 0; }
    /// To spend one, else a film for one, else the time until there are more.
    TicketPanelState GetState(ResourceType ticket) const;
    int64_t SecondsToNext(ResourceType ticket) const;

    bool Spend(ResourceType ticket);
    /// For a film that was watched to its end.
    void TakeForFilm(ResourceType ticket);

private:
    const DailyTicket* Find(ResourceType ticket) const;
    void TopUp(const DailyTicket& ticket);
    PlayerWalletService& _wallet;
    PlayerWalletEvents& _events;
    ITimerService& _timers;
    AdventuresBonusContainer& _bonus;
    std::vector<std::unique_ptr<DailyTicket>> _tickets;
    Subscriptions _days;
};
