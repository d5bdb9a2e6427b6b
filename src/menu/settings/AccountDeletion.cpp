#include "menu/settings/AccountDeletion.h"

#include "backend/cloud/CloudSave.h"
#include "engine/Engine.h"
#include "engine/services/Identity.h"
#include "engine/services/SaveDatabase.h"
#include "engine/ui/Texts.h"
#include "prompts/notices/Notifications.h"
#include "ui/feedback/Blocker.h"
#include "ui/feedback/Toasts.h"

Task<> AccountDeletion::RemoveRemote() {
    const auto user = _identity.CurrentUser();
    if (!user) co_return;
    for (const ProviderType provider : {ProviderType::AndroidGames, ProviderType::Ios})
        if (_accounts.IsLinked(provider)) {
            if (!co_await _accounts.UnlinkWithProvider(provider))
                throw ServiceError("the account could not be unlinked");
            break;
        }
    co_await _database.Remove("users/" + user->id);
    if (co_await _identity.Delete() != IdentityResult::Ok) throw ServiceError("the identity could not be deleted");
    _identity.SignOut();
}

Task<bool> AccountDeletion::RemoveUserFromEverywhere() {
    _cloud.Pause();
    const Task<> remote = RemoveRemote();
    for (int tenth = 0; remote.IsRunning() && tenth < 200; tenth++) co_await RealSeconds(0.1);
    if (remote.State() != TaskState::Done) {
        _cloud.Resume();
        co_return false;
    }
    _save.DeleteForEver();
    _preferences.Clear();
    _reminders.EndAll();
    co_return true;
}

std::string DeleteAccountConfirmationPresenter::GetTitle() const { return Texts::Get("CLOUD_SAVE_DELETE_ACCOUNT"); }
std::string DeleteAccountConfirmationPresenter::GetDescription() const {
    return Format(Texts::Get("CLOUD_SAVE_DELETE_INPUT_DESC"), {Word});
}

void DeleteAccountConfirmationPresenter::Init() {
    InputFieldPresenter::Init();
    View->ShowGemsButtonContainer(false);
    View->SetGemsCounterVisibility(false);
    View->ShowFreeButtonContainer(true);
    View->SetApplyForFreeText(GetTitle());
    View->applyForFree->SetKind("red");
    _subscriptions += View->applyForFree->clicked.Subscribe([this] {
        if (View->input->value != Word) return ToastHelper::Refuse(Texts::Get("CLOUD_SAVE_DELETE_INPUT_TOAST"));
        _tasks.Run(BlockerHelper::WithBlocker(Delete(), _blocker));
    });
}

Task<> DeleteAccountConfirmationPresenter::Delete() {
    if (co_await _deletion.RemoveUserFromEverywhere())
        _engine.Quit();
    else
        ToastHelper::Refuse(Texts::Get("CLOUD_SAVE_DELETE_FAILED"));
}

void InstallAccountDeletion(Container& container) { container.Bind<AccountDeletion>(); }
