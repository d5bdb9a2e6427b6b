#include "backend/reports/Sessions.h"

#include "app/AppInfo.h"
#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"
#include "persistence/SaveRoot.h"

int SessionTrackerRepository::GetSessionCount() const { return _save.Get<SessionTrackerSave>().SessionCount; }
void SessionTrackerRepository::SetSessionCount(int count) {
    _save.Change<SessionTrackerSave>([&](auto& save) { save.SessionCount = count; });
}
bool SessionTrackerRepository::IsFirstSessionDataEmpty() const {
    return _save.Get<SessionTrackerSave>().FirstSessionTimestamp == 0;
}
void SessionTrackerRepository::SetFirstSessionData(int64_t timestamp, std::string version, bool isOlderUser) {
    _save.Change<SessionTrackerSave>([&](auto& save) {
        save.FirstSessionTimestamp = timestamp;
        save.FirstSessionAppVersion = version;
        save.IsOlderUser = isOlderUser;
    });
}

void SessionTrackerService::Initialize() {
    if (_repository.IsFirstSessionDataEmpty())
        _repository.SetFirstSessionData(_clock.UtcSeconds(), AppInfo::Version, _repository.GetSessionCount() > 0);
    _repository.SetSessionCount(std::clamp(_repository.GetSessionCount(), 0, INT_MAX - 1) + 1);
    _loaded = _scenes.OnSceneChangeFinish.Subscribe([this](const std::string& scene) {
        const int count = ++_sceneCount[scene];
        Log::Info(Format("{0} Scene changed to {1} for the {2} time.", {"[SessionTracker]", scene, count}));
    });
}

void PlayTimeTrackerRepository::AddPlayTime(int64_t playTime) {
    constexpr int64_t Most = INT64_MAX / 2;  // damaged saves must not overflow
    _save.Change<SaveRoot>(
        [&](auto& save) { save.PlayTimeInSeconds = std::clamp<int64_t>(save.PlayTimeInSeconds, 0, Most) + playTime; });
}
void PlayTimeTrackerService::Initialize() {
    _timer = Every(UpdateIntervalInSeconds).Subscribe([this] { _repository.AddPlayTime(UpdateIntervalInSeconds); });
}

void InstallSessions(Container& container) {
    container.Bind<SessionTrackerRepository>();
    container.Bind<SessionTrackerService>();
    container.Bind<PlayTimeTrackerRepository>();
    container.Bind<PlayTimeTrackerService>();
}
