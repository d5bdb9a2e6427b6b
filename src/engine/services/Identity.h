#pragma once
#include "engine/services/ServiceControl.h"

class SystemDialogs;

struct IdentityUser {
    std::string id;                      // opens the account: never shown, logged or sent to anybody else
    std::vector<std::string> providers;  // what it is linked with; empty: an unnamed player
};
ENUM(IdentityResult, Ok, Failed, AlreadyTaken, Cancelled)

/// Who plays. All answers are values; a lost network is Failed.
class IIdentityClient {
public:
    virtual ~IIdentityClient() = default;
    virtual std::optional<IdentityUser> CurrentUser() const = 0;
    virtual Task<IdentityResult> SignInUnnamed() = 0;
    /// The present user can be found again by this provider's code.
    virtual Task<IdentityResult> Link(std::string provider, std::string code) = 0;
    virtual Task<IdentityResult> Unlink(std::string provider) = 0;
    /// Goes on as the user of that code.
    virtual Task<IdentityResult> SignInWithCode(std::string provider, std::string code) = 0;
    virtual Task<IdentityResult> Delete() = 0;
    virtual void SignOut() = 0;
};

/// The account of the machine's own games platform.
class IGamesPlatform {
public:
    virtual ~IGamesPlatform() = default;
    /// Silent: only if the player has agreed before. Gives a code for the identity service, or nothing.
    virtual Task<std::optional<std::string>> SignIn(bool isSilent) = 0;
    virtual void Forget() = 0;
};

/// A playtest may say "service identity next refuse", or cancel, or taken: the name then belongs to somebody else.
class LocalIdentity final : public IIdentityClient {
public:
    LocalIdentity(ServiceControl& control, Random& random);
    std::optional<IdentityUser> CurrentUser() const override;
    Task<IdentityResult> SignInUnnamed() override;
    Task<IdentityResult> Link(std::string provider, std::string code) override;
    Task<IdentityResult> Unlink(std::string provider) override;
    Task<IdentityResult> SignInWithCode(std::string provider, std::string code) override;
    Task<IdentityResult> Delete() override;
    void SignOut() override;

private:
    Task<IdentityResult> Reach();
    std::string NewId();
    void SetCurrent(const std::string& id);
    ServiceControl& _control;
    Random& _random;
    ServiceFile _users, _device;
    std::string _current;
};

/// Asks for a name on this machine; the name is the code.
class LocalGamesPlatform final : public IGamesPlatform {
public:
    LocalGamesPlatform(ServiceControl& control, SystemDialogs& dialogs);
    Task<std::optional<std::string>> SignIn(bool isSilent) override;
    void Forget() override;

private:
    ServiceControl& _control;
    SystemDialogs& _dialogs;
    ServiceFile _device;
};
