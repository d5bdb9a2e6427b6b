#pragma once
#include "engine/core/OrderedMap.h"

class AdsRepository;
class ICommandApplier;
class PlayerWalletEvents;
class PlayerWalletService;

/// Players with "no ads" get the gains of each run twice. The results screen pays that. If the game is closed before it
/// opens, the next start does.
class HaulDoubling {
public:
    /// The wallet is initialised before this service, which pays into it.
    HaulDoubling(ICommandApplier& save, const AdsRepository& ads, PlayerWalletEvents& events, PlayerWalletService&)
        : _save(save), _ads(ads), _events(events) {}
    /// Pays what the last session left.
    void Initialize();
    /// Called when a run ends.
    void Owe(const OrderedMap<std::string, double>& gains);
    /// Called when the run goes on after all, and when the results screen pays.
    void Forget();

private:
    ICommandApplier& _save;
    const AdsRepository& _ads;
    PlayerWalletEvents& _events;
};
