#pragma once
#include "app/config/ConfigReference.h"
#include "app/shell/AppState.h"
#include "engine/services/Reports.h"
#include "ui/popups/Popup.h"

class ICommandApplier;

class UsageLimitService;
class IDailyRewardQuery;
class AnalyticsEventsSender;
class PopupService;

struct LocalNotificationData {
    std::string Title, Body;  // as the player reads them
    int64_t TimeDelay = 0;    // seconds from the moment at which the game is left
    std::string NotificationId;
};
/// As configuration writes it: text keys, and minutes.
struct LocalNotificationViewData {
    std::string TitleKey, BodyKey, NotificationId;
    double DelayInMinutes = 0;
    LocalNotificationData Make(int64_t delaySeconds) const;
    LocalNotificationData Make() const { return Make(int64_t(DelayInMinutes * 60)); }
    FIELDS(TitleKey, BodyKey, NotificationId, DelayInMinutes)
};
struct LocalNotificationsConfig {
    LocalNotificationViewData Offline24Hours, Offline36Hours, Offline72Hours, ShopFreeChest, ShopFreeGems, DailyReward;
    FIELDS(Offline24Hours, Offline36Hours, Offline72Hours, ShopFreeChest, ShopFreeGems, DailyReward)
};

class ILocalNotificationsRepository {
public:
    virtual ~ILocalNotificationsRepository() = default;
    virtual void SetLocalNotificationsAccepted(bool accepted) = 0;
    virtual bool IsLocalNotificationsAccepted() const = 0;
};
class LocalNotificationsRepository : public ILocalNotificationsRepository {
public:
    explicit LocalNotificationsRepository(ICommandApplier& save) : _save(save) {}
    void SetLocalNotificationsAccepted(bool accepted) override;
    bool IsLocalNotificationsAccepted() const override;

private:
    ICommandApplier& _save;
};

/// While the game runs nothing is scheduled: all reminders go out when it loses the focus, and are taken back when it
/// returns. Features register theirs under their own id.
class LocalNotificationsController : public IFocusable {
public:
    LocalNotificationsController(INoticeClient& notices, ConfigReference<LocalNotificationsConfig>& config,
                                 Clock& clock, AppStateHandler& states, UsageLimitService& limits,
                                 IDailyRewardQuery* daily, AnalyticsEventsSender& events);
    void Initialize();
    void Dispose();
    /// The player has left for good: nothing reminds him any more.
    void EndAll();
    void OnApplicationFocus(bool focus) override;
    void AddLocalNotification(const std::string& featureId, LocalNotificationData notification);
    void ClearFeatureLocalNotifications(const std::string& featureId) { _features.Remove(featureId); }
    std::vector<LocalNotificationData> GenerateLocalNotifications() const;
    void RequestPermission() { _tasks.Run(_notices.AskPermission()); }

private:
    Task<> OnEnteredGameFromNotification(std::string id);
    INoticeClient& _notices;
    ConfigReference<LocalNotificationsConfig>& _config;
    Clock& _clock;
    AppStateHandler& _states;
    UsageLimitService& _limits;
    IDailyRewardQuery* _daily;
    AnalyticsEventsSender& _events;
    OrderedMap<std::string, std::vector<LocalNotificationData>> _features;
    bool _isEntranceReported = false;
    Tasks _tasks;
};

class GameLocalNotificationsService {
public:
    GameLocalNotificationsService(ILocalNotificationsRepository& repository, LocalNotificationsController& controller)
        : _repository(repository), _controller(controller) {}
    void OnAccepted();
    void OnDeclined() { _repository.SetLocalNotificationsAccepted(false); }
    bool CanShowLocalNotifications() const { return _repository.IsLocalNotificationsAccepted(); }

private:
    ILocalNotificationsRepository& _repository;
    LocalNotificationsController& _controller;
};

/// Asks before the system asks.
class LocalNotificationsPopupView : public Popup {
public:
    class Button *accept = nullptr, *decline = nullptr;
    FIELDS(accept, decline)
    NEEDS(_popups, _service, _events)
    PopupName GetPopupName() const override { return PopupName::LocalNotifications; }
    void OnStart() override;

private:
    PopupService* _popups = nullptr;
    GameLocalNotificationsService* _service = nullptr;
    AnalyticsEventsSender* _events = nullptr;
};
class LocalNotificationsOnStartPopupView : public LocalNotificationsPopupView {
public:
    PopupName GetPopupName() const override { return PopupName::LocalNotificationsOnStart; }
};
void InstallLocalNotifications(Container& container);

void RegisterNotices();
