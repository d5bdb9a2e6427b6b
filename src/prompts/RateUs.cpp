#include "prompts/RateUs.h"

#include "app/Links.h"
#include "app/shell/Platform.h"
#include "backend/reports/Analytics.h"
#include "economy/rewards/ClaimPopup.h"
#include "economy/rewards/Rewards.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"
#include "prompts/PromptService.h"
#include "ui/popups/Popup.h"

namespace {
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

void RateUsRepository::SetRateUsDone() {
    _save.Change<RateUsSave>([](auto& save) { save.HideForever = true; });
}

bool RateUsRepository::IsRateDone() const { return _save.Get<RateUsSave>().HideForever; }

class RateUsService {
public:
    RateUsService(IRateUsRepository& repository, Device& device) : _repository(repository), _device(device) {}
    void PlayerRatedUs();
    void PlayerLeavesFeedback();

private:
    IRateUsRepository& _repository;
    Device& _device;
};

void RateUsService::PlayerRatedUs() {
    _device.OpenAddress(Links::Get().StorePage);
    _repository.SetRateUsDone();
}

void RateUsService::PlayerLeavesFeedback() {
    _device.OpenAddress("mailto:" + Links::Get().SupportMail + "?subject=Vendrel%20Games%20Support");
    _repository.SetRateUsDone();
}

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

void RateUsPopupView::OnStart() {
    feedbackPage->SetActive(false);
    const auto on = [this](Button* button, auto act) { _subscriptions += button->clicked.Subscribe(act); };
    on(rate, [this] {
        _service->PlayerRatedUs();
        _events->RecordEvent("rate_us_yes");
        _popups->Hide(PopupName::RateUs);
    });
    on(noRate, [this] {
        rateUsPage->SetActive(false);
        feedbackPage->SetActive(true);
        _events->RecordEvent("rate_us_no");
    });
    on(leaveFeedback, [this] {
        _service->PlayerLeavesFeedback();
        _events->RecordEvent("feedback_yes");
        _popups->Hide(PopupName::RateUs);
    });
    on(dontLeaveFeedback, [this] {
        _events->RecordEvent("feedback_no");
        _popups->Hide(PopupName::RateUs);
    });
}

class MigrationNotificationRepository : public IMigrationNotificationRepository {
public:
    explicit MigrationNotificationRepository(ICommandApplier& save) : _save(save) {}
    void SetMigrationPopup(const std::string& migrationId, MigrationNotificationStatus status) override;
    MigrationNotificationStatus GetMigrationPopupStatus(const std::string& migrationId) const override;

private:
    ICommandApplier& _save;
};

void MigrationNotificationRepository::SetMigrationPopup(const std::string& id, MigrationNotificationStatus status) {
    _save.ChangeAndSave<MigrationNotificationSave>([&](auto& save) { save.MigrationPopupStatuses[id] = int(status); });
}

MigrationNotificationStatus MigrationNotificationRepository::GetMigrationPopupStatus(const std::string& id) const {
    return MigrationNotificationStatus(_save.Get<MigrationNotificationSave>().GetMigrationPopupStatus(id));
}

const RewardData Gift(RewardType::Resource, "Gems", 250);
std::string PromptOf(const std::string& migrationId) { return "MigrationNotification_" + migrationId; }
}  // namespace

void MigrationNotificationService::Initialize() {
    using enum MigrationNotificationStatus;
    MigrationNotificationStatus status = _repository.GetMigrationPopupStatus(MigrationId);
    if (status == Unknown) {
        status = _tutorials.GetTutorialComplete(TutorialType::EquipmentTutorial) ? Scheduled : Disposed;
        _repository.SetMigrationPopup(MigrationId, status);
    }
    if (status != Scheduled) return;
    auto prompt = std::make_shared<PromptConfigData>();
    prompt->GroupId = "PriorityFeature";
    prompt->CooldownInSeconds = 1200;
    prompt->Priority = 1000;
    auto once = std::make_unique<ConditionOnDisplayCount>();
    once->DisplayCount = 1;
    prompt->DismissConditionData.push_back(std::move(once));
    prompt->PromptPopup = PopupName::MigrationNotification;
    auto parameters = std::make_shared<MigrationNotificationPopupParameters>();
    parameters->MigrationId = MigrationId;
    prompt->PromptParameters = parameters;
    _prompts.AddPrompt(PromptOf(MigrationId), prompt);
}

void MigrationNotificationService::MigrationPopupClaimed(const std::string& migrationId) {
    _prompts.RemovePrompt(PromptOf(migrationId));
    _rewards.GiveAll({Gift});
    _repository.SetMigrationPopup(migrationId, MigrationNotificationStatus::Claimed);
}

namespace {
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

void MigrationNotificationPopupView::Show(const PopupParameters* parameters) {
    const auto status = _repository->GetMigrationPopupStatus(MigrationNotificationService::MigrationId);
    if (status == MigrationNotificationStatus::Disposed || status == MigrationNotificationStatus::Claimed) {
        _crashes->LogException(
            "MigrationNotificationPopupView trying to show again even though it was disposed or claimed.");
        return _popups->Hide(*this);
    }
    Popup::Show();
    _service->MigrationPopupClaimed(dynamic_cast<const MigrationNotificationPopupParameters&>(*parameters).MigrationId);
    _subscriptions += claim->clicked.Subscribe([this] {
        PopupService& popups = *_popups;
        RewardClaimPopupParameters claimed({_rewards->GetRewardGiverWithGenerate(Gift)});
        popups.Hide(*this);
        popups.Show(PopupName::RewardClaim, claimed);
    });
}
}  // namespace

void InstallRateUsRepository(Container& container) { container.Bind<RateUsRepository>().As<IRateUsRepository>(); }
void InstallRateUs(Container& container) { container.Bind<RateUsService>(); }

void InstallMigrationNotification(Container& container) {
    container.Bind<MigrationNotificationRepository>().As<IMigrationNotificationRepository>();
    container.Bind<MigrationNotificationService>();
}

namespace {
struct RateUsRequested : IConditionData {
    NO_FIELDS
    bool Holds(const IEntry&, Container& services) const override {
        return services.Get<IRateUsRepository>().IsRateDone();
    }
};
}  // namespace

void RegisterRateUs() {
    RegisterKind<IConditionData, RateUsRequested>("RateUsRequested");
    Templates::Register<RateUsPopupView>("RateUsPopupView");
    Templates::Register<MigrationNotificationPopupView>("MigrationNotificationPopupView");
}
