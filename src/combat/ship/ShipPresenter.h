#pragma once
#include "combat/ship/Hits.h"
#include "combat/ship/ShipEvents.h"

class AnalyticsEventsSender;
class CameraService;
class FightEvents;
class InputEvents;
class PerkExperienceEvents;
class IPerkHandlerEvents;
class IPerksHandlerService;
class QuestCountersEvents;
class IShipPerkHandler;
class IShipView;
class Ship;
struct Contact;
struct GameMode;

/// What a ship needs of the scene it flies in: container.Make<ShipSurroundings>().
struct ShipSurroundings {
    FightEvents& fight;
    InputEvents& input;
    ShipGameEvents& events;
    CameraService& camera;
    QuestCountersEvents& quests;
    AnalyticsEventsSender& analytics;
    const GameMode& mode;
    IPerksHandlerService& handlers;
    IPerkHandlerEvents& hooks;
    IShipDamageResolver& damage;
    PerkExperienceEvents& experience;
};

/// Flies the player's ship: steers it, hands what it hits to the mode and bears the answer, and ends it when its health
/// is gone. A revive lets it live again after that.
class ShipPresenter {
public:
    ShipPresenter(Ship& ship, IShipView& shipView, IShipPerkHandler& perkHandler, ShipSurroundings& surroundings)
        : _ship(ship), _shipView(shipView), _perkHandler(perkHandler), _around(surroundings) {}

    /// The ship is there, but stands still.
    void Init();
    /// It flies.
    void Start();
    /// The level is over: it hears nothing more.
    void Stop();
    void Destroy();

    /// In each step.
    void Move(float deltaTime);
    /// Somebody hits it; `source` is told when it ends by that.
    void ApplyDirectDamage(double damage, std::string_view source);
    /// `forceKill`: the player left the run.
    void KillShip(bool forceKill);
    void Revive();
    void RestoreShipHealth();
    void UpdateStats();

    Ship& GetShip() const { return _ship; }
    double GetShipHealth() const;
    double GetShipMaxHealth() const;
    double GetShipShield() const;
    double GetDefense() const;
    double GetDamageReductionMultiplier() const;

    /// For the weapons: what drilling brings them, and where they tell what they have hit.
    Subject<double> OnEnergyCollected;
    Subject<std::vector<WeaponDamageResolverResult>> OnWeaponDamage;

private:
    void SubscribeToFight();
    void StopShip();
    void Steer(Vec2 stick);
    void OnDrillHit(Collider& hit);
    void OnBodyHit(const Contact& contact);
    void OnWeaponHits(const std::vector<WeaponDamageResolverResult>& hits);
    void OnLevelUp();
    /// In place of an end that was set before.
    void EndInvincibilityAfter(double seconds);
    void EndInvincibility();
    void CountHealing();
    void KnockBack(double returnDamage, double targetHealth, double targetMaxHealth, Vec2 direction, bool isForced);
    void FillParameters(double criticalMultiplier);
    void PublishHealth(ChangeType changeType);
    Task<> DieNextFrame();
    Task<> EndStunAfter(double seconds);

    Ship& _ship;
    IShipView& _shipView;
    IShipPerkHandler& _perkHandler;
    ShipSurroundings& _around;
    EntityDamageParameters _entityDamageParameters;
    Vec2 _currentInputForce, _currentFixedForce;
    std::string _deathReason;
    Subscriptions _disposables;
    Subscription _invincible;
    Tasks _tasks;  // end with the subscriptions
};
