#pragma once
#include "app/config/ConfigReference.h"
#include "combat/ship/ShipPerks.h"
#include "engine/draw/Drawable.h"
#include "modes/battle/Arms.h"

class AudioService;
class Battle;
class Body;
class Collider;
class Emitter;
class EnemyLook;
class HapticsService;
class IVfxEvents;
class ShipFace;
struct Contact;
struct ShipSpawnConfig;

/// How an insect looks in a battle. Its brood is a part of the picture's name: "enemy_mite_frost".
struct InsectLook {
    std::string Picture;
    float Size = 2.4f;
    FIELDS(Picture, Size)
};
/// By their kinds: "Melee".
struct AlienFightEnemyViewConfig {
    OrderedMap<std::string, InsectLook> EnemyViews;
    FIELDS(EnemyViews)
    /// The broods follow one another, ten levels each.
    std::string GetPicture(const std::string& kind, int level) const;
};

/// Who takes part in a battle, and how strong he is.
struct FighterSetup {
    std::string id;       // of a ship, or the kind of an insect
    std::string picture;  // an insect's; ships have theirs in ShipSpawnConfig
    float size = 0;       // an insect's
    float scale = 1;
    ShipValues ship;  // with all that the mode makes of it
    double damageReduction = 0;
    double energyPerSecond = 1, energyPerContact = 20;  // for its weapons
    std::vector<ArmSetup> arms;
    Vec2 place;
    float rotation = 0;
};

/// A fighter in the scene: its body is pushed around, and its looks tell what happens to it.
class FighterView : public Component {
public:
    Maybe<ShipFace> ship;
    Maybe<EnemyLook> insect;
    Maybe<Emitter> wreck;
    float wreckSpin = 600, wreckWay = 20,
          wreckTime = 3.5f;  // degrees a second; how far it flies when it leaves the field
    float aimingDrag = 0;    // of its body while it fires; 0: the same as ever
    FIELDS(ship, insect, wreck, wreckSpin, wreckWay, wreckTime, aimingDrag)
    NEEDS(_vfxEvents, _audio, _haptics, _random, _tweens, _ships)
    void Show(const FighterSetup& setup, Side side);
    void OnCreated() override;
    void OnUpdate() override;

    Body& GetBody() const { return *_body; }
    Collider& Hull() const { return *_hull; }
    float Radius() const;
    const std::string& PictureName() const;
    /// Where its shots leave it.
    Vec2 Nose() const;
    void Turn(float rotation);
    void Aim(bool isAiming);
    void Crash(Vec2 at);
    /// Damage that it takes.
    void ShowDamage(double amount, bool isCritical);
    void ShowDodge();
    void Heal();
    /// It leaves a wreck, unless it is an insect. One that `leaves` gets out of the others' way.
    void Die(bool leaves);

private:
    IVfxEvents* _vfxEvents = nullptr;
    AudioService* _audio = nullptr;
    HapticsService* _haptics = nullptr;
    Random* _random = nullptr;
    class Tweens* _tweens = nullptr;
    ConfigReference<ShipSpawnConfig>* _ships = nullptr;
    Body* _body = nullptr;
    Collider* _hull = nullptr;
    Side _side = Side::Yours;
    float _drag = 0;
};

/// One of a battle, on either side: a ship as in any fight, but nobody steers it, and its weapons charge by themselves.
class Fighter {
public:
    Fighter(const FighterSetup& setup, ::Side side, FighterView& view, Battle& battle);

    const std::string Id;
    const ::Side Side;
    bool IsAlive() const { return !_ship.IsDead(); }
    Ship& GetShip() { return _ship; }
    FighterView& View() const { return _view; }
    Vec2 Place() const;
    const std::vector<std::unique_ptr<Arm>>& Arms() const { return _arms; }

    void BeginCombat();
    void EndCombat();
    void Step(double seconds);
    /// What is not dodged and not shielded. The dead take nothing.
    void TakeDamage(double damage, bool isCritical, bool isRam);
    /// It ran into something.
    void ChargeByContact();
    void LateTick();

private:
    void ShowLosses();
    const double _energyPerSecond, _energyPerContact;
    Stat<double> _damageReduction;
    Ship _ship;
    FighterView& _view;
    Battle& _battle;
    std::vector<std::unique_ptr<Arm>> _arms;
    double _unshown = 0, _shownAt = 0;  // damage by shots: many small ones are one number
};

/// What perks do to a ship that flies by itself. It has no speed of its own and lives once.
class FighterPerks : public ShipStatPerks {
public:
    explicit FighterPerks(Fighter& fighter) : ShipStatPerks(fighter.GetShip()), _fighter(fighter) {}
    Object& GetViewContainer() override { return _fighter.View().Owner(); }
    void ApplyEmergencyHeal(double multiplier) override;
    void ApplyDamage(double) override {}
    void ApplyMovementSpeedBonus(Stat<double>&) override {}
    void RemoveMovementSpeedBonus(Stat<double>&) override {}
    void ApplyMaxHealthBonus(Stat<double>& stat) override;
    Vec2 GetVelocity() override;
    void ApplyHeal(double amount) override { _ship.ChangeHealth(amount); }
    Task<> Revive() override { co_return; }
    Object* GetCameraTransform() override { return nullptr; }

private:
    Fighter& _fighter;
};
