#pragma once
#include "app/shell/GameMode.h"
#include "economy/rewards/Rewards.h"
#include "persistence/records/Adventures.h"
#include "persistence/SaveCommands.h"
#include "power/stats/ShipStatsProxy.h"
#include "ui/popups/PopupName.h"
#include "ui/popups/PopupParameters.h"

class ILoadingScreenEvents;
class PopupService;

// Fights that fly themselves. The hub knows the player's progress, builds the levels and pays; the battle is fought and
// shown by itself. This is all that the two know of one another.

/// One kind of them. Whoever works differently from mode to mode asks a field here, never the name.
struct BattleMode {
    GameMode game;               // its id stands in reports
    const char* scene;           // load it, and the battle for the selected level begins
    const char* titleKey;        // a text
    const char* settings;        // assets/config: a BattleSettings
    const char *foes, *rewards;  // tables of the levels
    ResourceType ticket;
    const char* ticketTimer;
    const char* wonCounter;  // what quests count
    PopupName levels, won, lost;
    std::optional<StatGroup> damageBonus, damageReduction;  // of the player's ships, in percent
    bool winsDraws = true;                                  // both sides are lost in one frame
    bool isTeamFight = false;  // foes ram with all their strength, and wrecks leave the field
    bool isDuel = false;       // of two players' ships: the health multiplier counts twice
    float shipScale = 1;
    const FightProgressSave& (*readProgress)(const Save&);
    void (*changeProgress)(ICommandApplier&, const std::function<void(FightProgressSave&)>&);
};

namespace BattleModes {
template <class T>
const FightProgressSave& Read(const Save& save) {
    return save.Get<T>();
}
template <class T>
void Change(ICommandApplier& save, const std::function<void(FightProgressSave&)>& change) {
    save.Change<T>([&](T& progress) { change(progress); });
}
inline constexpr BattleMode Raiders{.game = {.id = "pf", .reportName = "pf", .hasTwoSides = true},
                                    .scene = SceneNames::PilotFightMode,
                                    .titleKey = "RAIDERS_TITLE",
                                    .settings = "PilotFightBaseConfig",
                                    .foes = "PilotFightConfig_LevelEnemies",
                                    .rewards = "PilotFightConfig_LevelRewards",
                                    .ticket = ResourceType::PilotFightTicket,
                                    .ticketTimer = "PilotFightTicketsTimer",
                                    .wonCounter = "SpendPilotFightTickets",
                                    .levels = PopupName::PilotFight,
                                    .won = PopupName::PilotFightWin,
                                    .lost = PopupName::PilotFightLose,
                                    .damageBonus = StatGroup::PilotFightDamageMultiplier,
                                    .damageReduction = StatGroup::PilotFightDamageReduction,
                                    .readProgress = Read<PilotFightSave>,
                                    .changeProgress = Change<PilotFightSave>};
inline constexpr BattleMode Swarm{.game = {.id = "af", .reportName = "af", .hasTwoSides = true},
                                  .scene = SceneNames::AlienFightMode,
                                  .titleKey = "SWARM_TITLE",
                                  .settings = "AlienFightBaseConfig",
                                  .foes = "AlienFightConfig_LevelEnemies",
                                  .rewards = "AlienFightConfig_LevelRewards",
                                  .ticket = ResourceType::AlienFightTicket,
                                  .ticketTimer = "AlienFightTicketsTimer",
                                  .wonCounter = "SpendAlienFightTickets",
                                  .levels = PopupName::AlienFight,
                                  .won = PopupName::AlienFightWin,
                                  .lost = PopupName::AlienFightLose,
                                  .damageBonus = StatGroup::AlienFightDamageMultiplier,
                                  .damageReduction = StatGroup::AlienFightDamageReduction,
                                  .readProgress = Read<AlienFightSave>,
                                  .changeProgress = Change<AlienFightSave>};
inline constexpr BattleMode WingRaid{.game = {.id = "gpve", .reportName = "gpve", .hasTwoSides = true},
                                     .scene = SceneNames::GroupPveFightMode,
                                     .titleKey = "WINGS_TITLE",
                                     .settings = "GroupPveFightBaseConfig",
                                     .foes = "GroupPveFightConfig_LevelEnemies",
                                     .rewards = "GroupPveFightConfig_LevelRewards",
                                     .ticket = ResourceType::GroupPveFightTicket,
                                     .ticketTimer = "GroupPveFightTicketsTimer",
                                     .wonCounter = "",
                                     .levels = PopupName::GroupPveFight,
                                     .won = PopupName::GroupPveFightWin,
                                     .lost = PopupName::GroupPveFightLose,
                                     .damageBonus = {},
                                     .damageReduction = {},
                                     .winsDraws = false,
                                     .isTeamFight = true,
                                     .readProgress = Read<GroupPveFightSave>,
                                     .changeProgress = Change<GroupPveFightSave>};
/// Best of three against another player's ship. It has no levels.
inline constexpr BattleMode Arena{.game = {.id = "sa", .reportName = "sa", .hasTwoSides = true},
                                  .scene = SceneNames::ArenaFightMode,
                                  .titleKey = "ARENA_TITLE",
                                  .settings = "ArenaFightBaseConfig",
                                  .foes = "",
                                  .rewards = "",
                                  .ticket = ResourceType::ArenaFightTicket,
                                  .ticketTimer = "ArenaFightTicket",
                                  .wonCounter = "",
                                  .levels = PopupName::ArenaFight,
                                  .won = PopupName::ArenaFightWin,
                                  .lost = PopupName::ArenaFightLose,
                                  .damageBonus = StatGroup::ArenaFightDamageMultiplier,
                                  .damageReduction = StatGroup::ArenaFightDamageReduction,
                                  .isDuel = true,
                                  .shipScale = 1.35f,
                                  .readProgress = nullptr,
                                  .changeProgress = nullptr};
}  // namespace BattleModes

/// How a mode is balanced, beside its levels.
struct BattleSettings {
    int TicketPerDay = 2, AdTicketsPerDay = 2;
    double PlayerShipMinDamage = 0.05;  // share of a hit that no defence stops
    double ShipHealthMultiplier = 10;   // of all fighters: a battle lasts longer than a bite
    double CombatMaxDuration = 30;      // seconds; whoever has not won by then has lost
    double DamageRatio = 0.25;          // of all that hits
    double EnergySpendRatio = 4, EnergyPerSecond = 1, EnergyRegenPerCollision = 20;
    float ShowWinLosePopupDelay = 2;
    FIELDS(TicketPerDay, AdTicketsPerDay, PlayerShipMinDamage, ShipHealthMultiplier, CombatMaxDuration, DamageRatio,
           EnergySpendRatio, EnergyPerSecond, EnergyRegenPerCollision, ShowWinLosePopupDelay)
};
BattleSettings LoadBattleSettings(const BattleMode& mode);

/// An item at its level, or what only insects have ("Acid1").
struct FoeWeapon {
    std::string WeaponId;
    int Level = 0;
    FIELDS(WeaponId, Level)
};
/// Foes of one level that are all alike, as its table has them.
struct Foes {
    std::string Id;  // a ship ("Ship6") or a kind of insect ("Melee")
    int Amount = 1;
    double MaxHealth = 1, TotalDefence = 0, TotalCriticalRate = 0, TotalCriticalMultiplier = 1, TotalDamage = 0,
           MinDamage = 0;  // the rate is a fraction
    std::vector<FoeWeapon> Weapons;
    int ShipLevel = 0;  // only shown; 0: none
};

/// What is shown after a win. The rewards are the player's already.
struct AdventureFightWinLevelData {
    std::vector<RewardHandler> Rewards;
    int PassedLevel = 0;  // counted from 0
    std::vector<PreviewReward> PreviewRewards;
};

/// After the result.
void FlyHome(PopupService& popups, ILoadingScreenEvents& loading, const GameMode& mode);

struct AdventureFightWinParameters : PopupParameters {
    explicit AdventureFightWinParameters(AdventureFightWinLevelData data) : Data(std::move(data)) {}
    AdventureFightWinLevelData Data;
};

/// What a battle is fought for. The hub binds it in the scenes of all its modes; its tables, progress and rewards stand
/// behind it.
class IBattleMatch {
public:
    virtual ~IBattleMatch() = default;
    /// Counted from 0.
    virtual int GetLevel() const = 0;
    virtual const std::vector<Foes>& GetFoes() const = 0;
    /// Ships of the player that fly beside the selected one.
    virtual std::vector<std::string> GetWingmates() const { return {}; }
    /// One of these two is called, once, at the moment in which the battle is decided: what is won is on disk at once,
    /// and the screen that shows it comes later.
    virtual AdventureFightWinLevelData PlayerWin() = 0;
    virtual void PlayerLose() = 0;
};
