#include "backend/reports/Sessions.h"

#include "app/AppInfo.h"
#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"

namespace {
struct SessionTrackerCountWriteCommand : BatchCommand {
    explicit SessionTrackerCountWriteCommand(int count) : SessionCount(count) {}
    void Execute(Save& save) override { save.Change<SessionTrackerSave>().SessionCount = SessionCount; }
    int SessionCount;
};
struct SessionTrackerFirstSessionDateWriteCommand : BatchCommand {
    SessionTrackerFirstSessionDateWriteCommand(int64_t t, std::string v, bool o)
        : Timestamp(t), Version(std::move(v)), IsOlderUser(o) {}
    void Execute(Save& save) override {
        auto& record = save.Change<SessionTrackerSave>();
        record.FirstSessionTimestamp = Timestamp;
        record.FirstSessionAppVersion = Version;
        record.IsOlderUser = IsOlderUser;
    }
    int64_t Timestamp;
    std::string Version;
    bool IsOlderUser;
};
struct PlayTimeWriteCommand : BatchCommand {
    explicit PlayTimeWriteCommand(int64_t seconds) : PlayTime(seconds) {}
    void Execute(Save& save) override { save.PlayTimeInSeconds += PlayTime; }
    int64_t PlayTime;
};
}  // namespace

int SessionTrackerRepository::GetSessionCount() const { return _save.Save().Get<SessionTrackerSave>().SessionCount; }
void SessionTrackerRepository::SetSessionCount(int count) { _save.Apply(SessionTrackerCountWriteCommand(count)); }
bool SessionTrackerRepository::IsFirstSessionDataEmpty() const {
    return _save.Save().Get<SessionTrackerSave>().FirstSessionTimestamp == 0;
}
void SessionTrackerRepository::SetFirstSessionData(int64_t timestamp, std::string version, bool isOlderUser) {
    _save.Apply(SessionTrackerFirstSessionDateWriteCommand(timestamp, std::move(version), isOlderUser));
}

void SessionTrackerService::Initialize() {
    if (_repository.IsFirstSessionDataEmpty())
        _repository.SetFirstSessionData(_clock.UtcSeconds(), AppInfo::Version, _repository.GetSessionCount() > 0);
    _repository.SetSessionCount(_repository.GetSessionCount() + 1);
    _loaded = _scenes.OnSceneChangeFinish.Subscribe([this](const std::string& scene) {
        const int count = ++_sceneCount[scene];
        Log::Info(Format("{0} Scene changed to {1} for the {2} time.", {"[SessionTracker]", scene, count}));
    });
}

void PlayTimeTrackerRepository::AddPlayTime(int64_t playTime) { _save.Apply(PlayTimeWriteCommand(playTime)); }
void PlayTimeTrackerService::Initialize() {
    _timer = Every(UpdateIntervalInSeconds).Subscribe([this] { _repository.AddPlayTime(UpdateIntervalInSeconds); });
}

void InstallSessions(Container& container) {
    container.Bind<SessionTrackerRepository>().As<ISessionTrackerRepository>();
    container.Bind<SessionTrackerService>();
    container.Bind<PlayTimeTrackerRepository>().As<IPlayTimeTrackerRepository>();
    container.Bind<PlayTimeTrackerService>();
}
