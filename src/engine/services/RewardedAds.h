#pragma once
#include "engine/services/ServiceControl.h"

/// What a film tells of itself.
struct FilmFacts {
    std::string unit, network, networkPlacement, placement, format;
    double revenue = 0;
};
struct FilmError {
    std::string unit;
    int code = 0;
    std::string message;
};

/// Short films that pay a reward. One is loaded at a time.
class IRewardedAdsClient {
public:
    virtual ~IRewardedAdsClient() = default;
    /// Only with the player's consent. False: there will be none until the next start.
    virtual Task<bool> Start() = 0;
    virtual void Load() = 0;
    virtual bool IsReady() const = 0;
    /// The placement comes back with every report of this film.
    virtual void Show(std::string placement) = 0;

    Subject<FilmFacts> loaded, shown, clicked, paid, rewarded, hidden;
    Subject<FilmError> notLoaded;
    struct NotShown {
        FilmFacts film;
        FilmError error;
    };
    Subject<NotShown> notShown;
};
