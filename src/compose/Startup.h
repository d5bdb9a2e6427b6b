#pragma once
#include "engine/scene/Object.h"
#include "engine/services/ServiceControl.h"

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
