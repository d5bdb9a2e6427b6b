#pragma once
#include <array>

#include "combat/bosses/Boss.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/rewards/Rewards.h"
#include "modes/hub/Adventure.h"
#include "persistence/records/Adventures.h"
#include "persistence/SaveCommands.h"
#include "ui/popups/PopupParameters.h"

struct AdventureGround;
class GameSceneHelper;

struct BossFightLevelData {
    BossData Boss;  // attack and defence before they grow with the player's ship
    std::array<std::vector<RewardData>, 4> MilestoneRewards;  // the kill first, the first mark last
};

/// What an attempt came to. All of it is the player's already.
struct BossFightResult : PopupParameters {
    std::string BossId;
    int Level = 0;  // counted from 0
    double HealthRatio = 0;
    std::vector<double> PartsHealth;
    std::vector<RewardHandler> Rewards;
    std::vector<PreviewReward> PreviewRewards;
};

/// The player's way through the Leviathans. What he hurt stays hurt, and each quarter of a boss's health pays. An
/// attempt costs a ticket when it is over.
class BossFightMenuService : public IAdventure {
public:
    static constexpr int Milestones = 4;  // the last one is the kill
    static constexpr ResourceType Ticket = ResourceType::BossFightTicket;
    BossFightMenuService(AdventureGround& ground, GameSceneHelper& scenes);
    void Initialize();

    PopupName GetMenu() const override { return PopupName::BossFightMenu; }
    std::string_view GetScene() const override;
    /// Whoever has hurt one may always come back.
    bool IsUnlocked() const override;
    std::string GetUnlockConfigDescription() const override;
    std::string GetProgressText() const override;
    bool HasNews() const override;

    /// Counted from 0.
    int GetLevel() const;
    int GetHighestLevel() const { return int(_levels.size()) - 1; }
    const BossFightLevelData& GetLevelData() const { return _levels.at(size_t(GetLevel())); }
    double GetHealthRatio() const { return Progress().HealthRatio; }
    int GetMilestonesCollected() const { return Progress().MilestonesCollected; }
    /// As the last attempt left it.
    BossData GetBoss() const;
    /// How many a boss with so much of its health has passed.
    static int CountMilestones(double healthRatio);

    void ReportStart();
    /// Health, ticket, rewards and the next level reach the disk together.
    std::shared_ptr<BossFightResult> End(const Boss& boss);

private:
    const BossFightSave& Progress() const { return _save.Get<BossFightSave>(); }
    void Open();
    void GoOn();
    AdventureGround& _ground;
    ICommandApplier& _save;
    GameSceneHelper& _scenes;
    BaseUnlockConfig _unlock;
    std::vector<BossFightLevelData> _levels;
    Subscription _begun;
};
