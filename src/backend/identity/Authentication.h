#pragma once
#include "engine/core/Stream.h"
#include "engine/services/Identity.h"

class ICommandApplier;

class AnalyticsPlatformService;

ENUM(ProviderType, AndroidGames, Ios)

class IAuthenticationEvents {
public:
    /// After each sign-in, and whenever an account was linked or unlinked.
    Subject<> OnAuthenticationChanged;
};
using AuthenticationEvents = IAuthenticationEvents;

/// Who the player is, for the services on the net.
class IAuthenticationService {
public:
    virtual ~IAuthenticationService() = default;
    virtual bool HasLinkedProviders() const = 0;
    virtual bool IsLinked(ProviderType provider) const = 0;
    virtual Task<bool> LinkWithProvider(ProviderType provider) = 0;
    virtual Task<bool> UnlinkWithProvider(ProviderType provider) = 0;
};

/// Signs in without a name at the start; an account can be linked later. The id that opens it is never shown.
class AuthenticationService : public IAuthenticationService {
public:
    AuthenticationService(IIdentityClient& identity, IGamesPlatform& platform, IAuthenticationEvents& events,
                          ICommandApplier& save, AnalyticsPlatformService& start)
        : _identity(identity), _platform(platform), _events(events), _save(save), _start(start) {}
    void Initialize();
    void Dispose() {
        _subscriptions.Clear();
        _tasks.Clear();
    }
    bool HasLinkedProviders() const override;
    bool IsLinked(ProviderType provider) const override;
    Task<bool> LinkWithProvider(ProviderType provider) override;
    Task<bool> UnlinkWithProvider(ProviderType provider) override;

private:
    Task<> SignIn();
    void SaveUser();
    IIdentityClient& _identity;
    IGamesPlatform& _platform;
    IAuthenticationEvents& _events;
    ICommandApplier& _save;
    AnalyticsPlatformService& _start;
    Subscriptions _subscriptions;
    Tasks _tasks;
};
/// What may be shown and written in mails: found out from the secret id, and of no use to open anything.
std::string PublicUserId(const ICommandApplier& save);
