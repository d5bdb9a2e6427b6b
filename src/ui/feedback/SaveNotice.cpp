#include "engine/ui/Texts.h"
#include "persistence/SaveGameService.h"
#include "ui/feedback/Toasts.h"
#include "ui/loading/LoadingScreen.h"

namespace {
/// Tells the player that nothing can be saved, again in each scene, and when it can again.
class SaveNotice {
public:
    SaveNotice(SaveGameService& save, ILoadingScreenEvents& loading) : _save(save), _loading(loading) {}
    void Initialize() {
        const auto remind = [this] {
            if (_save.IsInTrouble()) ToastHelper::Refuse(Texts::Get("SAVE_FAILS"));
        };
        _subscriptions += _loading.OnSceneFinishedLoading.Subscribe(remind);
        _subscriptions += _loading.OnLoadingAnimationFinished.Subscribe(remind);  // a level was covered until now
        _subscriptions += _save.OnTroubleChanged.Subscribe([remind](bool isInTrouble) {
            remind();
            if (!isInTrouble) ToastHelper::Show(Texts::Get("SAVE_WORKS_AGAIN"));
        });
    }

private:
    SaveGameService& _save;
    ILoadingScreenEvents& _loading;
    Subscriptions _subscriptions;
};
}  // namespace

void InstallSaveNotice(Container& container) { container.Bind<SaveNotice>(); }
