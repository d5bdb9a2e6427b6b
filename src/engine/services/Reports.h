#pragma once
#include "engine/services/ServiceControl.h"

/// Events of the game, with their parameters. Nothing is kept before the player has agreed.
class IAnalyticsClient {
public:
    virtual ~IAnalyticsClient() = default;
    /// "available", or what this machine lacks for it.
    virtual Task<std::string> CheckDependencies();
    virtual void SetConsent(bool given) = 0;
    virtual void SetUserId(std::string_view publicId) = 0;
    virtual void Record(std::string_view event, Json parameters) = 0;
};

/// Errors that the player never saw.
class ICrashReporter {
public:
    virtual ~ICrashReporter() = default;
    /// Something that happened before an error, to be sent with it.
    virtual void Line(std::string_view text) = 0;
    virtual void RecordError(std::string_view message) = 0;
    /// From now on also what nobody caught.
    virtual void ReportUncaughtErrors() {}
    virtual void SetUserId(std::string_view) {}
};

struct PurchaseReport {
    std::string Name;  // empty: a usual purchase; else an event of that name
    std::string Product, Currency;
    double Price = 0;
    bool IsRestored = false;
};
struct AdRevenueReport {
    std::string Platform, Currency, AdUnit, Placement;
    double Revenue = 0;
};
/// Which advertisement brought this player, and what he has been worth.
class IAttributionClient {
public:
    virtual ~IAttributionClient() = default;
    virtual void ReportPurchase(const PurchaseReport& purchase) = 0;
    virtual void ReportAdRevenue(const AdRevenueReport& revenue) = 0;
};

/// A social network's own part in the game.
class ISocialClient {
public:
    virtual ~ISocialClient() = default;
    virtual bool IsStarted() const = 0;
    /// False if it could not be started.
    virtual Task<bool> Start() = 0;
    virtual void ReportActivation() = 0;
    /// False while it covers the game.
    Subject<bool> gameShown;
};

/// Nothing leaves the machine, and before the player has agreed nothing is kept. Events go to device/events.jsonl, the
/// last 10,000; errors to device/crashes/, each once in a run. Purchases, ads and social links are only counted:
/// "attribution_purchase" (or the event's own name), "attribution_ad", "social_activation".
class LocalReports final : public IAnalyticsClient,
                           public ICrashReporter,
                           public IAttributionClient,
                           public ISocialClient {
public:
    explicit LocalReports(ServiceControl& control)
        : _file(control.DeviceFolder() + "/events.jsonl"),
          _crashes(control.DeviceFolder() + "/crashes/"),
          _control(control) {}
    void SetConsent(bool given) override { _hasConsent = given; }
    void SetUserId(std::string_view publicId) override { _userId = publicId; }
    void Record(std::string_view event, Json parameters) override;
    void Line(std::string_view text) override;
    void RecordError(std::string_view message) override;
    void ReportUncaughtErrors() override;
    void Tick();
    void ReportPurchase(const PurchaseReport& purchase) override;
    void ReportAdRevenue(const AdRevenueReport&) override { _counts["attribution_ad"]++; }
    bool IsStarted() const override { return _isSocialStarted; }
    Task<bool> Start() override;
    void ReportActivation() override { _counts["social_activation"]++; }

    /// In this run.
    int CountOf(std::string_view event) const { return _counts.Get(event); }
    const std::vector<std::string>& Errors() const { return _errors; }

private:
    std::string _file, _crashes, _userId;
    ServiceControl& _control;
    OrderedMap<std::string, int> _counts;
    std::vector<std::string> _lines, _errors;
    int _written = 0;
    bool _hasConsent = false, _isSocialStarted = false;
    std::shared_ptr<struct LoggedErrors> _logged;
};

/// A reminder that the machine shows while the game is closed.
struct Notice {
    std::string Id, Title, Text;
    int64_t Time = 0;  // Unix seconds
    FIELDS(Id, Title, Text, Time)
};
class INoticeClient {
public:
    virtual ~INoticeClient() = default;
    virtual Task<bool> AskPermission() = 0;
    virtual bool HasPermission() const = 0;
    virtual void Schedule(Notice notice) = 0;
    virtual void CancelAll() = 0;
    /// The notice that opened the game, or empty.
    virtual std::string OpenedBy() const = 0;
};

/// A list only: a closed game cannot ring on a desktop.
class LocalNotices final : public INoticeClient {
public:
    LocalNotices(ServiceControl& control, class SystemDialogs& dialogs, std::string openedBy = {});
    Task<bool> AskPermission() override;
    bool HasPermission() const override;
    void Schedule(Notice notice) override;
    void CancelAll() override;
    std::string OpenedBy() const override { return _openedBy; }

private:
    SystemDialogs& _dialogs;
    ServiceFile _file;
    std::string _openedBy;
};
