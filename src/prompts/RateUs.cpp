#include "prompts/RateUs.h"

#include "app/AppInfo.h"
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

void RateUsRepository::SetRateUsDone() {
    _save.Change<RateUsSave>([](auto& save) { save.HideForever = true; });
}
bool RateUsRepository::IsRateDone() const { return _save.Get<RateUsSave>().HideForever; }

void RateUsService::PlayerRatedUs() {
    _device.OpenAddress(Links::Get().StorePage);
    _repository.SetRateUsDone();
}
void RateUsService::PlayerLeavesFeedback() {
    _device.OpenAddress("mailto:" + Links::Get().SupportMail + "?subject=Vendrel%20Games%20Support");
    _repository.SetRateUsDone();
}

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

void MigrationNotificationRepository::SetMigrationPopup(const std::string& id, MigrationNotificationStatus status) {
    _save.ChangeAndSave<MigrationNotificationSave>([&](auto& save) { save.MigrationPopupStatuses[id] = int(status); });
}
MigrationNotificationStatus MigrationNotificationRepository::GetMigrationPopupStatus(const std::string& id) const {
    return MigrationNotificationStatus(_save.Get<MigrationNotificationSave>().GetMigrationPopupStatus(id));
}

namespace {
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
