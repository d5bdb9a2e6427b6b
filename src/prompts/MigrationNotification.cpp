#include "prompts/MigrationNotification.h"

#include "app/shell/Platform.h"
#include "economy/rewards/ClaimPopup.h"
#include "economy/rewards/Rewards.h"
#include "economy/unlocks/Tutorials.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "persistence/records/Shell.h"
#include "persistence/SaveCommands.h"
#include "prompts/PromptService.h"
#include "ui/popups/Popup.h"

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
    MigrationNotificationRepository* _repository = nullptr;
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
        PopupService& popups = *_popups;  // hiding the popup destroys this lambda
        RewardClaimPopupParameters claimed({_rewards->GenerateReward(Gift)});
        popups.Hide(*this);
        popups.Show(PopupName::RewardClaim, claimed);
    });
}
}  // namespace

void InstallMigrationNotification(Container& container) {
    container.Bind<MigrationNotificationRepository>();
    container.Bind<MigrationNotificationService>();
}

void RegisterMigrationNotification() {
    Templates::Register<MigrationNotificationPopupView>("MigrationNotificationPopupView");
}
