#pragma once
#include "engine/services/ServiceControl.h"

class SystemDialogs;

/// What a film tells of itself.
struct AdEvent {
    std::string AdUnitId, NetworkName, NetworkPlacement, Placement, AdFormat, AdUnitIdentifier;
    double Revenue = 0;
};
struct AdErrorEvent {
    std::string AdUnitId;
    int ErrorCode = 0;
    std::string ErrorMessage;
};
struct AdDisplayErrorEvent {
    AdEvent Film;
    AdErrorEvent Error;
};

/// Short films that pay a reward. One is loaded at a time.
class IRewardedAdsClient {
public:
    virtual ~IRewardedAdsClient() = default;
    /// Only with the player's consent. False: there will be none until the next start.
    virtual Task<bool> Start() = 0;
    /// Ends in `loaded` or `notLoaded`.
    virtual void Load() = 0;
    virtual bool IsReady() const = 0;
    /// Ends in `hidden` or `notShown`. The placement comes back with every report of this film.
    virtual void Show(std::string placement) = 0;

    Subject<AdEvent> loaded, shown, clicked, paid, rewarded, hidden;
    Subject<AdErrorEvent> notLoaded;
    Subject<AdDisplayErrorEvent> notShown;
};

/// Five seconds of rest. A playtest may say "service ads next none", also of a film that is loaded already; "closed":
/// the next one is left too early; "broken": it cannot be shown; "no-start", before the game starts.
class LocalRewardedAds final : public IRewardedAdsClient {
public:
    LocalRewardedAds(ServiceControl& control, SystemDialogs& dialogs) : _control(control), _dialogs(dialogs) {}
    Task<bool> Start() override;
    void Load() override { _tasks.Run(Fetch()); }
    bool IsReady() const override { return _isLoaded && _control.NextWords("ads") != "none"; }
    void Show(std::string placement) override { _tasks.Run(Play(std::move(placement))); }

private:
    Task<> Fetch();
    Task<> Play(std::string placement);
    ServiceControl& _control;
    SystemDialogs& _dialogs;
    bool _isLoaded = false;
    Tasks _tasks;
};
