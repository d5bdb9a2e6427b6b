#pragma once
#include "engine/core/OrderedMap.h"

class AdsRepository;
class ICommandApplier;
class PlayerWalletEvents;
class PlayerWalletService;

/// What the results screen of a run pays: gems into the piggy bank, and for players with "no ads" all gains a second time.
/// If the game is closed before the screen opens, the next start pays.
class UnseenResults {
public:
    /// The wallet is initialised before this service, which pays into it.
    UnseenResults(ICommandApplier& save, const AdsRepository& ads, PlayerWalletEvents& events, PlayerWalletService&)
        : _save(save), _ads(ads), _events(events) {}
    /// Pays the gains that the last session left. The piggy bank takes its gems itself, once its event is known.
    void Initialize();
    /// Called when a run ends. `fillsBank`: runs of this mode fill the piggy bank.
    void Owe(const OrderedMap<std::string, double>& gains, bool fillsBank);
    /// Called when the run goes on after all, and when the results screen pays.
    void Forget();

private:
    void ForgetGains();
    ICommandApplier& _save;
    const AdsRepository& _ads;
    PlayerWalletEvents& _events;
};
