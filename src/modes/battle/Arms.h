#pragma once
#include "combat/ship/ShipPerks.h"
#include "combat/weapons/CarriedWeapons.h"
#include "combat/weapons/WeaponViews.h"
#include "engine/draw/Painter.h"

class Battle;
class Fighter;
struct ShowVfxEvent;

ENUM(Side, Yours, Theirs)
constexpr Side Against(Side side) { return side == Side::Yours ? Side::Theirs : Side::Yours; }

ENUM(AttackKind, Shots, Magma, Rings, Blades, Flame, Beams)

/// How a weapon fights where nobody aims it. Angles are whole openings in degrees.
struct AttackStyle {
    AttackKind Kind = AttackKind::Shots;
    std::string Sound, HitSound = "WeaponSingleHit";
    std::string Picture, FoePicture;  // the foes' is the same unless given
    float Size = 1, Tail = 0;         // of the picture; seconds of its way that glow behind it
    Colour Tint, Light;               // of the picture, and of its glow; a foe's is always red
    float Speed = 30, Spread = 0, Lifetime = 5;
    bool Aims = true;       // else it leaves along the nose
    bool Pierces = false;   // flies on through whom it hits
    bool Bursts = false;    // with the weapon's explosion, also at the end of its life
    bool Splashes = false;  // as acid does
    float HomesAfter = -1;  // seconds; below 0 never
    int Bounces = 0;        // off whom it hits and off walls; the last one counts double
    FIELDS(Kind, Sound, HitSound, Picture, FoePicture, Size, Tail, Tint, Light, Speed, Spread, Lifetime, Aims, Pierces,
           Bursts, Splashes, HomesAfter, Bounces)
};
/// By the templates that show the same weapons in other fights (WeaponViewConfig), and by those that only foes have.
struct AdventureFightWeaponViewConfig {
    OrderedMap<std::string, AttackStyle> Weapons;
    FIELDS(Weapons)
};

struct ArmSetup {
    std::string view;  // a key of AdventureFightWeaponViewConfig
    WeaponValues values;
};

/// A weapon of a fighter. It charges by time and by contacts; once full it fires until it is empty. What it has in the
/// air is its own, and outlives whoever fired it.
class Arm : public IWeaponView {
public:
    /// Throws for a view that AdventureFightWeaponViewConfig lacks.
    static std::unique_ptr<Arm> Make(const ArmSetup& setup, Fighter& owner, Battle& battle);
    Arm(const ArmSetup& setup, const AttackStyle& style, Fighter& owner, Battle& battle);
    ~Arm() override = default;

    ::Weapon& Weapon() { return _weapon; }
    IWeaponPerkHandler& Perks() { return _perks; }
    /// Full, it opens the combat with a double shot.
    void BeginCombat();
    /// It fires no more. What flies, flies on.
    void Stop();
    /// Nothing of it can hurt any more.
    virtual void EndCombat();
    /// Not while it fires.
    void AddEnergy(double energy);
    void Step(double seconds);
    /// In the world, as it stood `late` seconds ago.
    virtual void Draw(Painter&, float /*late*/) {}

    const Stream<>& GetOnDestroy() override { return _never; }
    bool IsDestroyed() const override { return false; }
    void TryAndFire() override { Fire(); }
    /// Perks that give a weapon another way of shooting do nothing here.
    void ActivateFireMode(const PerkData&) override {}
    void DeactivateFireMode(PerkType) override {}
    void SetOnDamageResult(Subject<WeaponDamageResults>&) override {}

protected:
    /// Once when it is full, then in each shot interval.
    virtual void Fire() = 0;
    /// It is empty.
    virtual void CeaseFire() {}
    /// In each step, whether it fires or not.
    virtual void Fly(float /*seconds*/) {}

    /// With the ship's damage, or with that of the weapon's explosion.
    void Hit(Fighter& target, double fireModeMultiplier = 1) {
        Hit(target, _weapon.DamageMultiplier.Value(), fireModeMultiplier);
    }
    void Burst(Vec2 at, double fireModeMultiplier = 1);
    Fighter* Target() const;
    const std::vector<std::unique_ptr<Fighter>>& Foes() const;
    int Shots() const { return _weapon.ShotsPerInterval.Value(); }
    Colour Glow() const;
    Picture Look() const;
    void Sound(std::string_view id) const;
    void Show(Subject<ShowVfxEvent>& effect, Vec2 at, float range = 0) const;
    /// By chance, to both sides.
    float Off(float spread) const;
    bool IsFoe() const;

    const AttackStyle& _style;
    Fighter& _owner;
    Battle& _battle;
    ::Weapon _weapon;

private:
    void Hit(Fighter& target, double multiplier, double fireModeMultiplier);
    void Activate();
    WeaponPerkHandler _perks;
    WeaponDamageParameters _damage;
    ShipBonuses _bonuses;
    Subject<> _never;
    double _nextShot = 0;  // seconds of firing
};
