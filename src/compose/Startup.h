#pragma once
#include "engine/services/ServiceControl.h"
#include "ui/loading/LoadingScreen.h"

class AnalyticsPlatformService;
class AnalyticsService;
class IPlanetModeService;
class ITutorialTrackerService;

class ProjectInstallerEvents {
public:
    /// True until the first scene was chosen; a restart within the program is no fresh start.
    bool IsFreshStart = true;
    Subject<> OnProjectInstallationComplete, OnSceneInstallationComplete;
    /// Whichever of the two tells that this start is done.
    const Stream<>& OnInstalled() const {
        return IsFreshStart ? OnProjectInstallationComplete : OnSceneInstallationComplete;
    }
};

/// Begins what takes time: consent, reports. The game goes on without what fails.
class ProjectStart {
public:
    static constexpr int Order = 100;
    ProjectStart(ProjectInstallerEvents& events, AnalyticsService& analytics, AnalyticsPlatformService& platform)
        : _events(events), _analytics(analytics), _platform(platform) {}
    /// Once "Entry" stands.
    void Begin() { _tasks.Run(StartAsyncServices()); }

private:
    Task<> StartAsyncServices();
    ProjectInstallerEvents& _events;
    AnalyticsService& _analytics;
    AnalyticsPlatformService& _platform;
    Tasks _tasks;
};

/// Stands last in "Entry": all others have subscribed when it tells that the scene is installed.
class EntryStart : public Component {
public:
    NEEDS(_events, _start)
    void OnStart() override;

private:
    ProjectInstallerEvents* _events = nullptr;
    ProjectStart* _start = nullptr;
};

/// Chooses the first scene: the menu, or for a new player the first level.
class GameSceneLoader : public Component {
public:
    static constexpr int GameplayTutorialStepOver = 2;
    std::string firstGameSceneToLoad = "Menu";
    FIELDS(firstGameSceneToLoad)
    NEEDS(_tutorials, _loading, _events, _planets)
    void OnCreated() override;
    void AutoLoadNextScene();

private:
    ITutorialTrackerService* _tutorials = nullptr;
    ILoadingScreenEvents* _loading = nullptr;
    ProjectInstallerEvents* _events = nullptr;
    IPlanetModeService* _planets = nullptr;
    Subscription _installed;
};

/// What is only seen until the game begins.
class DisableObjectsOnInstallationComplete : public Component {
public:
    NEEDS(_events)
    void OnStart() override;

private:
    ProjectInstallerEvents* _events = nullptr;
    Subscription _installed;
};

/// Asks the net for an answer every second, and shows a sign when there was none for two. Without an address it asks
/// nobody and shows nothing.
class InternetConnectionTracker : public Component {
public:
    class Element* sign = nullptr;
    std::string pingAddress;
    double badConnectionThreshold = 2;
    FIELDS(sign, pingAddress, badConnectionThreshold)
    NEEDS(_services, _clock)
    void OnStart() override;
    void OnUpdate() override;

private:
    Task<> PingForever();
    Task<> Ping();
    ServiceControl* _services = nullptr;
    Clock* _clock = nullptr;
    double _lastAnswer = 0;
    Tasks _tasks;
};
void RegisterStartup();
