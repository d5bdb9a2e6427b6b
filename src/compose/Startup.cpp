#include "compose/Startup.h"

#include "backend/reports/Analytics.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Labels.h"
#include "planets/data/PlanetServices.h"

namespace {
Task<> Guarded(Task<> task, const char* name) {
    try {
        co_await task;
    } catch (const std::exception&) {
        LogCurrentError(name);
    }
}
}  // namespace

Task<> ProjectStart::StartAsyncServices() {
    const Task<> consent = Guarded(_analytics.Start(), "[Start] analytics");
    const Task<> platform = Guarded(_platform.Start(), "[Start] the analytics platform");
    co_await consent;
    co_await platform;
    _events.OnProjectInstallationComplete.Raise();
    _events.IsFreshStart = false;
}

void EntryStart::OnStart() {
    if (_events->IsFreshStart) _start->Begin();
    _events->OnSceneInstallationComplete.Raise();
}

void GameSceneLoader::OnCreated() {
    _installed = _events->OnInstalled().Subscribe([this] { AutoLoadNextScene(); });
}
void GameSceneLoader::AutoLoadNextScene() {
    if (_tutorials->GetTutorialStepComplete(TutorialType::StartTutorial) >= GameplayTutorialStepOver) {
        LoadSceneParameters menu;
        menu.SceneName = firstGameSceneToLoad;
        menu.KeepPreviousScene = true;
        return _loading->Load(std::move(menu));
    }
    LoadLevelSceneParameters level;
    level.Type = "level";
    level.SceneName = SceneNames::CampaignMode;
    level.Planet = _planets->GetSelectedPlanetViewData().GetPlanetName();
    level.MaxReachedLevel = _planets->GetSelectedPlanetMaxLevelReached();
    _loading->Load(std::move(level));
}

void DisableObjectsOnInstallationComplete::OnStart() {
    _installed = _events->OnInstalled().Subscribe([this] { SetActive(false); });
}

void InternetConnectionTracker::OnStart() {
    _lastAnswer = _clock->RealTime();
    sign->SetActive(false);
    if (!pingAddress.empty()) _tasks.Run(PingForever());
}
void InternetConnectionTracker::OnUpdate() {
    if (!pingAddress.empty()) sign->SetActive(_clock->RealTime() - _lastAnswer > badConnectionThreshold);
}

Task<> InternetConnectionTracker::PingForever() {
    try {
        while (true) {
            try {
                const Task<> ping = Ping();
                for (const double begun = _clock->RealTime();
                     ping.IsRunning() && _clock->RealTime() - begun <= badConnectionThreshold;)
                    co_await NextFrame();
                if (ping.State() == TaskState::Failed) co_await ping;
            } catch (const std::exception& error) {
                Log::Error(std::string("Exception while pinging: ") + error.what());
            }
            co_await RealSeconds(1);
        }
    } catch (const TaskCancelled&) {
        Log::Info("Ping service canceled.");
        throw;
    }
}
Task<> InternetConnectionTracker::Ping() {
    try {
        co_await _services->Travel(pingAddress);
        _lastAnswer = _clock->RealTime();
    } catch (const ServiceError&) {
    }
}

void InstallStartup(Container& container) {
    container.Bind<ProjectInstallerEvents>();
    container.Bind<ProjectStart>();
}
void RegisterStartup() {
    Templates::Register<EntryStart>("EntryStart");
    Templates::Register<GameSceneLoader>("GameSceneLoader");
    Templates::Register<DisableObjectsOnInstallationComplete>("DisableObjectsOnInstallationComplete");
    Templates::Register<InternetConnectionTracker>("InternetConnectionTracker");
    Templates::Register<DefaultLoadingScreenView>("DefaultLoadingScreenView");
    Templates::Register<LevelLoadingScreenView>("LevelLoadingScreenView");
    Templates::Register<LoadingScreenImageRandomizer>("LoadingScreenImageRandomizer");
    Templates::Register<SceneLoadReporter>("SceneLoadReporter");
}
