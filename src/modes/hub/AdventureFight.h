#pragma once
#include "economy/conditions/FeatureUnlock.h"
#include "modes/battle/BattleMode.h"
#include "modes/hub/Adventure.h"
#include "modes/hub/DailyTickets.h"

class AdventuresRewardService;
class AnalyticsEventsSender;
class PowerSourceBreakdownService;
class QuestCountersEvents;

/// Levels of a fight, counted from 0: who waits in each.
using FightLevels = std::vector<std::vector<Foes>>;

/// What the hub must know of a fight beside its battle.
struct AdventureMode {
    const BattleMode& battle;
    const char* unlock;           // assets/config: a BaseUnlockConfig
    FightLevels (*loadLevels)();  // from the table of its foes
    // reports tell each start, without its level; else only the first one in each level
    bool reportsEachStart = false;
    std::vector<std::string> (*wingmates)(const Save&) = nullptr;
};

/// The columns that the tables of all foes have.
struct FoeRow {
    int level = 0;
    double max_health = 0, total_defense = 0, total_critical_rate = 0, total_critical_multiplier = 0, total_damage = 0,
           min_damage = 0, total_health_siphon = 0;
    FIELDS(level, max_health, total_defense, total_critical_rate, total_critical_multiplier, total_damage, min_damage,
           total_health_siphon)
    Foes ToFoes(std::string id, int amount, std::vector<FoeWeapon> weapons) const;
    /// Its rows follow one another.
    void AddTo(FightLevels& levels, Foes foes) const;
};

/// What fights share.
struct AdventureGround {
    ICommandApplier& save;
    FeatureUnlockService& unlocks;
    DailyTicketService& tickets;
    AdventuresRewardService& bonus;
    RewardGiverService& rewards;
    QuestCountersEvents& quests;
    AnalyticsEventsSender& analytics;
    PowerSourceBreakdownService& power;
};

/// One of the fights that fly themselves, as the hub and the battle see it: how far the player has come, who waits, and
/// what a win pays. Winning the next level is free; a ticket pays the last one won once more.
class AdventureFight : public IAdventure {
public:
    AdventureFight(const AdventureMode& mode, AdventureGround& ground);
    const BattleMode& Battle() const { return _mode.battle; }
    PopupName GetMenu() const override { return Battle().levels; }
    std::string_view GetScene() const override { return Battle().scene; }
    /// Whoever has won here once may always come back.
    bool IsUnlocked() const override;
    std::string GetUnlockConfigDescription() const override;
    std::string GetProgressText() const override;
    bool HasNews() const override { return HasAvailableTickets(); }
    /// Its tickets come from the moment in which it opens.
    void BeginTickets();
    bool HasAvailableTickets() const { return IsUnlocked() && _ground.tickets.HasAny(Battle().ticket); }

    int GetHighestLevel() const { return int(Levels().size()) - 1; }
    int GetMaxPassedLevel() const { return Progress().MaxPassedLevel; }  // −1 before the first win
    /// The one to beat; the last one again once all are won.
    int GetNextLevel() const { return std::min(GetMaxPassedLevel() + 1, GetHighestLevel()); }
    int GetSelectedLevel() const;
    void SelectLevel(int level);
    const std::vector<Foes>& GetFoes(int level) const { return Levels().at(size_t(level)); }
    const std::vector<RewardData>& GetRewards(int level) const;
    std::vector<std::string> GetWingmates() const;

    /// The selected level can be fought.
    bool CanChallenge() const { return GetSelectedLevel() == GetMaxPassedLevel() + 1; }
    /// A sweep is offered where the player stands, not at levels that he only looks at.
    TicketPanelState GetPanelState() const;
    /// The last one won.
    int GetSweptLevel() const { return std::min(GetMaxPassedLevel(), GetHighestLevel()); }
    /// Takes a ticket and pays; nothing happens without one.
    std::optional<AdventureFightWinLevelData> Sweep();

    void ReportStart();
    /// Level and rewards reach the disk together.
    AdventureFightWinLevelData Win(int level);

private:
    const FightProgressSave& Progress() const { return Battle().readProgress(_ground.save.Save()); }
    template <class F>
    void ChangeProgress(F change) {
        Battle().changeProgress(_ground.save, change);
    }
    const FightLevels& Levels() const;
    AdventureFightWinLevelData Pay(int level);
    const AdventureMode& _mode;
    AdventureGround& _ground;
    BaseUnlockConfig _unlock;
    mutable FightLevels _levels;
    mutable std::vector<std::vector<RewardData>> _rewards;
};

/// All of them. Their tickets come from the moment in which one opens.
class AdventureFights {
public:
    AdventureFights(All<AdventureFight> fights, GameSceneHelper& scenes)
        : _fights(std::move(fights)), _scenes(scenes) {}
    void Initialize();
    /// By the popup of its levels, or by its scene; null for any other.
    AdventureFight* Find(PopupName levels) const;
    AdventureFight* Find(std::string_view scene) const;
    auto begin() const { return _fights.begin(); }
    auto end() const { return _fights.end(); }

private:
    All<AdventureFight> _fights;
    GameSceneHelper& _scenes;
    Subscription _begun;
};

/// For the game: one more of them.
void InstallAdventure(Container& container, const AdventureMode& mode);
/// For the scene in which its battle is fought.
void InstallMatch(Container& container, const BattleMode& battle);
