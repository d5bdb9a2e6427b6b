#pragma once
#include "prompts/PromptModel.h"
#include "ui/popups/Popup.h"

class ICommandApplier;

class Button;
class Device;
class Element;
class PopupService;
class PromptService;
class AnalyticsEventsSender;
class RewardGiverService;
class ITutorialTrackerService;
class CrashReportHelper;

class IRateUsRepository {
public:
    virtual ~IRateUsRepository() = default;
    virtual void SetRateUsDone() = 0;
    virtual bool IsRateDone() const = 0;
};
class RateUsRepository : public IRateUsRepository {
public:
    explicit RateUsRepository(ICommandApplier& save) : _save(save) {}
    void SetRateUsDone() override;
    bool IsRateDone() const override;

private:
    ICommandApplier& _save;
};

class RateUsService {
public:
    RateUsService(IRateUsRepository& repository, Device& device) : _repository(repository), _device(device) {}
    void PlayerRatedUs();
    void PlayerLeavesFeedback();

private:
    IRateUsRepository& _repository;
    Device& _device;
};

/// Asks for stars; whoever has none is asked what is missing.
class RateUsPopupView : public Popup {
public:
    Button *rate = nullptr, *noRate = nullptr, *leaveFeedback = nullptr, *dontLeaveFeedback = nullptr;
    Element *rateUsPage = nullptr, *feedbackPage = nullptr;
    FIELDS(rate, noRate, leaveFeedback, dontLeaveFeedback, rateUsPage, feedbackPage)
    NEEDS(_popups, _service, _events)
    PopupName GetPopupName() const override { return PopupName::RateUs; }
    void OnStart() override;

private:
    PopupService* _popups = nullptr;
    RateUsService* _service = nullptr;
    AnalyticsEventsSender* _events = nullptr;
};

// ---- a gift for those who came from an older version

ENUM(MigrationNotificationStatus, Unknown = 0, Disposed = 1, Scheduled = 2, Claimed = 3)

class IMigrationNotificationRepository {
public:
    virtual ~IMigrationNotificationRepository() = default;
    virtual void SetMigrationPopup(const std::string& migrationId, MigrationNotificationStatus status) = 0;
    virtual MigrationNotificationStatus GetMigrationPopupStatus(const std::string& migrationId) const = 0;
};
class MigrationNotificationRepository : public IMigrationNotificationRepository {
public:
    explicit MigrationNotificationRepository(ICommandApplier& save) : _save(save) {}
    void SetMigrationPopup(const std::string& migrationId, MigrationNotificationStatus status) override;
    MigrationNotificationStatus GetMigrationPopupStatus(const std::string& migrationId) const override;

private:
    ICommandApplier& _save;
};

struct MigrationNotificationPopupParameters : PromptPopupParameters {
    std::string MigrationId;
};
class MigrationNotificationService {
public:
    static constexpr const char* MigrationId = "0.0.28";
    MigrationNotificationService(IMigrationNotificationRepository& repository, ITutorialTrackerService& tutorials,
                                 RewardGiverService& rewards, PromptService& prompts)
        : _repository(repository), _tutorials(tutorials), _rewards(rewards), _prompts(prompts) {}
    void Initialize();
    /// Gives it; the popup only tells.
    void MigrationPopupClaimed(const std::string& migrationId);

private:
    IMigrationNotificationRepository& _repository;
    ITutorialTrackerService& _tutorials;
    RewardGiverService& _rewards;
    PromptService& _prompts;
};
class MigrationNotificationPopupView : public Popup {
public:
    Button* claim = nullptr;
    FIELDS(claim)
    NEEDS(_popups, _service, _repository, _rewards, _crashes)
    PopupName GetPopupName() const override { return PopupName::MigrationNotification; }
    void Show(const PopupParameters* parameters) override;

private:
    PopupService* _popups = nullptr;
    MigrationNotificationService* _service = nullptr;
    IMigrationNotificationRepository* _repository = nullptr;
    RewardGiverService* _rewards = nullptr;
    CrashReportHelper* _crashes = nullptr;
};
void InstallRateUs(Container& container);
void InstallMigrationNotification(Container& container);

void RegisterRateUs();
