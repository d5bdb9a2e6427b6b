#pragma once
#include "engine/core/Clock.h"
#include "engine/core/Json.h"
#include "engine/core/Stream.h"
#include "engine/core/Task.h"

class IAnalyticsClient;
class ICrashReporter;
class ISocialClient;

/// Fixed facts about this build.
class EnvironmentService {
public:
    bool IsProduction() const { return true; }
    bool IsAndroid() const { return true; }
    bool IsDevelopment() const { return false; }
    bool IsIOS() const { return false; }
    bool IsEditor() const { return false; }
    bool IsMobileIos() const { return false; }
    std::string GetPlatform() const { return "GP"; }
};

/// Errors that the player never sees: to the log, and to whoever mends the game.
class CrashReportHelper {
public:
    explicit CrashReportHelper(ICrashReporter& reporter) : _reporter(reporter) {}
    void LogException(std::string_view message);
    void LogException(const std::exception& error) { LogException(std::string_view(error.what())); }

private:
    ICrashReporter& _reporter;
};

/// Pages of the game on social networks are opened inside of it: the game stands still meanwhile.
class SocialPlatformService {
public:
    SocialPlatformService(ISocialClient& client, Clock& clock) : _client(client), _clock(clock) {}
    void Initialize() { _tasks.Run(Start()); }

private:
    Task<> Start();
    ISocialClient& _client;
    Clock& _clock;
    Subscription _shown;
    std::optional<TimeBrake> _covered;
    Tasks _tasks;
};

/// Starts the platform of analytics and crash reports. Identity and live configuration wait for its signal; without
/// the platform there is none, and the game goes on without them.
class AnalyticsPlatformService {
public:
    AnalyticsPlatformService(IAnalyticsClient& client, ICrashReporter& crashes) : _client(client), _crashes(crashes) {}
    Task<> Start();
    ReplaySubject<bool> OnPlatformInitialized;

private:
    IAnalyticsClient& _client;
    ICrashReporter& _crashes;
};
