#pragma once
#include "prompts/PromptModel.h"

class PromptService;
class RewardGiverService;
class ITutorialTrackerService;

// ---- a gift for those who came from an older version

ENUM(MigrationNotificationStatus, Unknown = 0, Disposed = 1, Scheduled = 2, Claimed = 3)

class IMigrationNotificationRepository {
public:
    virtual ~IMigrationNotificationRepository() = default;
    virtual void SetMigrationPopup(const std::string& migrationId, MigrationNotificationStatus status) = 0;
    virtual MigrationNotificationStatus GetMigrationPopupStatus(const std::string& migrationId) const = 0;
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
