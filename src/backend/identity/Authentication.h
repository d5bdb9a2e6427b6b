#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Stream.h"

class ICommandApplier;

ENUM(ProviderType, AndroidGames, Ios)

class AuthenticationEvents {
public:
    /// After each sign-in, and whenever an account was linked or unlinked.
    Subject<> OnAuthenticationChanged;
};

/// Who the player is, for the services on the net.
class IAuthenticationService {
public:
    virtual ~IAuthenticationService() = default;
    /// He is being signed in or linked.
    virtual bool IsProcessing() const = 0;
    virtual bool HasLinkedProviders() const = 0;
    virtual bool IsLinked(ProviderType provider) const = 0;
    virtual Task<bool> LinkWithProvider(ProviderType provider) = 0;
    virtual Task<bool> UnlinkWithProvider(ProviderType provider) = 0;
};

/// What may be shown and written in mails: found out from the secret id, and of no use to open anything.
std::string PublicUserId(const ICommandApplier& save);
