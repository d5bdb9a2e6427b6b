#include "app/shell/Platform.h"

#include "engine/services/Reports.h"

void CrashReportHelper::LogException(std::string_view message) {
    Log::Error(message);
    _reporter.Line(message);
    _reporter.RecordError(message);
}

Task<> SocialPlatformService::Start() {
    _shown = _client.gameShown.Subscribe([this](bool isShown) {
        _covered.reset();
        if (!isShown) _covered.emplace(_clock);
    });
    if (_client.IsStarted() || co_await _client.Start())
        _client.ReportActivation();
    else
        Log::Info("[Social] the social network's part could not be started");
}

Task<> AnalyticsPlatformService::Start() {
    co_await NextFrame();  // those who wait for the game's start have subscribed by then
    const std::string status = co_await _client.CheckDependencies();
    if (status != "available") {
        Log::Error("[Analytics] the platform cannot start: " + status);
        co_return;
    }
    _crashes.ReportUncaughtErrors();
    _subscriptions +=
        _ads.OnRewardedAdRevenuePaidEvent.Subscribe([this](const AdEvent& ad) { SendAdRevenueAttribution(ad); });
    OnPlatformInitialized.Raise(true);
}

void AnalyticsPlatformService::SendAdRevenueAttribution(const AdEvent& ad) {
    _client.Record("ad_impression", Json::MakeObject({{"ad_platform", "kestrium_ads"},
                                                      {"ad_source", ad.NetworkName},
                                                      {"ad_unit_name", ad.AdUnitIdentifier},
                                                      {"ad_format", ad.AdFormat},
                                                      {"value", ad.Revenue},
                                                      {"currency", "USD"}}));
}

void InstallPlatform(Container& container) {
    container.Bind<EnvironmentService>().As<IEnvironmentService>();
    container.Bind<SocialPlatformService>();
    container.Bind<AnalyticsPlatformService>();
    container.Bind<CrashReportHelper>();
    container.Bind<IAdsEvents>();
}
