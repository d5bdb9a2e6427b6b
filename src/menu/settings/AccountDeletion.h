#pragma once
#include "backend/identity/Authentication.h"
#include "ui/widgets/GenericPopups.h"

class CloudSaveUpdater;
class IIdentityClient;
class ILoadingBlocker;
class ISaveDatabase;
class LocalNotificationsController;
class SaveGameService;
class Preferences;
class Engine;

/// Removes all that the game keeps of a player: on the net first, then here. As long as the net has not answered,
/// nothing here is lost.
class AccountDeletion {
public:
    AccountDeletion(CloudSaveUpdater& cloud, IAuthenticationService& accounts, IIdentityClient& identity,
                    ISaveDatabase& database, SaveGameService& save, Preferences& preferences,
                    LocalNotificationsController& reminders)
        : _cloud(cloud),
          _accounts(accounts),
          _identity(identity),
          _database(database),
          _save(save),
          _preferences(preferences),
          _reminders(reminders) {}
    /// False: the account stays as it was.
    Task<bool> RemoveUserFromEverywhere();

private:
    Task<> RemoveRemote();
    CloudSaveUpdater& _cloud;
    IAuthenticationService& _accounts;
    IIdentityClient& _identity;
    ISaveDatabase& _database;
    SaveGameService& _save;
    Preferences& _preferences;
    LocalNotificationsController& _reminders;
};

/// Asks for the word that deletes the account.
class DeleteAccountConfirmationPresenter : public InputFieldPresenter {
public:
    static constexpr const char* Word = "DELETE";
    DeleteAccountConfirmationPresenter(AccountDeletion& deletion, ILoadingBlocker& blocker, Engine& engine)
        : _deletion(deletion), _blocker(blocker), _engine(engine) {}
    void Init() override;

protected:
    std::string GetTitle() const override;
    std::string GetDescription() const override;

private:
    Task<> Delete();
    AccountDeletion& _deletion;
    ILoadingBlocker& _blocker;
    Engine& _engine;
    Tasks _tasks;
};
