#pragma once
#include "modes/battle/BattleMode.h"
#include "modes/battle/Fighter.h"
#include "power/equipment/ItemStats.h"

class BattleField;
class Random;
class Scenes;
class Templates;

/// All health of one side.
struct SideHealth {
    double Health = 0, MaxHealth = 0;
};

/// The course of a battle, for whoever shows it.
class BattleEvents {
public:
    /// Both sides stand ready.
    Subject<> OnBegun;
    Subject<> OnCombatStarted;
    /// Two fighters crashed, or one hit a wall.
    Subject<Vec2> OnContact;
    Subject<Side> OnHealthChanged;
    Subject<Fighter*> OnLost;
    Subject<> OnTimerExpired;
    /// With whether your side has won. Nobody can be hurt any more.
    Subject<bool> OnCombatFinished;
};

/// Who fights on one side, and what its gear lends to the leader and to all weapons.
struct BattleSide {
    std::vector<FighterSetup> fighters;
    ItemPerks perks;
};

/// What is different from mode to mode.
struct BattleRules {
    BattleSettings settings;
    bool winsDraws = true;     // both sides are lost in one step
    bool wrecksLeave = false;  // what is lost gets out of the others' way
    double countdown = 3;      // seconds
};

/// Two sides that fight by themselves. A wandering place draws all of them, the harder the longer nobody has crashed;
/// whoever crashes is thrown back, hurts the other and charges his weapons. It ends when a side is lost or time is up.
class Battle : public IWeaponDamageResolver {
public:
    Battle(Container& services, BattleEvents& events);
    ~Battle() override;

    /// Both sides stand ready, and the combat begins after the countdown. Whatever was there before is gone.
    void Begin(const BattleRules& rules, const BattleSide& yours, const BattleSide& theirs);
    void Clear();
    void FixedTick();
    void LateTick();
    void Dispose() { Clear(); }

    bool IsFighting() const { return _phase == Phase::Combat; }
    double TimeLeft() const { return std::max(0.0, _rules.settings.CombatMaxDuration - _combatTime); }
    double CountdownLeft() const { return _phase == Phase::Countdown ? _wait : 0; }
    const std::vector<std::unique_ptr<Fighter>>& GetTeam(Side side) const { return _teams[size_t(side)].fighters; }
    SideHealth GetHealth(Side side) const;
    /// The one that a side's weapons aim at: the first that lives. Null when there is none.
    Fighter* GetTarget(Side of) const;
    bool IsLost(Side side) const { return !GetTarget(Against(side)); }

    /// What hits took from each side's foes, by "Player_" or "Enemy_" and the weapon, or "Ram".
    const OrderedMap<std::string, double>& GetDamageLog() const { return _dealt; }
    int GetContacts() const { return _contacts; }

    // ---- for those who fight
    double Shoot(const WeaponDamageParameters& by, Fighter& target);
    void Log(Side by, const std::string& what, double damage);
    std::vector<WeaponDamageResolverResult> ApplyDamage(const WeaponDamageParameters& by, HitObjects hits) override;
    void Lose(Fighter& fighter);
    IVfxEvents& Vfx() const { return _vfx; }
    AudioService& Audio() const { return _audio; }
    Random& Dice() const { return _random; }
    const AdventureFightWeaponViewConfig& Styles() const { return _styles.Value(); }
    BattleField& Field() const { return *_field; }
    BattleEvents& Events() const { return _events; }
    const BattleSettings& Settings() const { return _rules.settings; }
    /// Seconds since it began; all that fights counts by them.
    double Time() const { return _time; }

private:
    enum class Phase : uint8_t { None, Countdown, Combat, Over };
    struct Team {
        std::vector<std::unique_ptr<Fighter>> fighters;
        std::vector<Subscription> contacts;
        std::shared_ptr<Container> perks;
        std::vector<std::unique_ptr<IShipPerkHandler>> perkHandlers;
    };
    void Join(Side side, const FighterSetup& setup);
    void LendPerks(Team& team, const ItemPerks& perks);
    void BeginCombat();
    void Finish();
    void OnContact(Fighter& fighter, const Contact& contact);
    void Ram(Fighter& by, Fighter& target);
    Fighter* Find(const Object& object) const;

    Container& _services;
    BattleEvents& _events;
    IVfxEvents& _vfx;
    AudioService& _audio;
    Random& _random;
    ConfigReference<AdventureFightWeaponViewConfig>& _styles;
    BattleField* _field = nullptr;
    BattleRules _rules;
    Team _teams[2];
    Phase _phase = Phase::None;
    double _wait = 0, _combatTime = 0, _time = 0;
    bool _isDecided = false;  // a side is lost: it ends with the next step
    int _contacts = 0;
    OrderedMap<std::string, double> _dealt;
};
