#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"

class Body;
class Collider;
class Object;
struct Contact;

/// The ship as it is seen and felt: all that its presenter knows of the scene.
class IShipView {
public:
    virtual ~IShipView() = default;
    /// In every step, for each thing inside the drill.
    virtual const Stream<Collider*>& GetOnDrillCollisionEnter2D() = 0;
    /// The hull ran into something.
    virtual const Stream<Contact>& GetOnBodyCollisionEnter2D() = 0;
    /// Flies off with this velocity.
    virtual void ApplyKnockBack(Vec2 velocity) = 0;
    virtual void Die() = 0;
    virtual void Revive() = 0;
    virtual void Heal() = 0;
    virtual void Move(Vec2 force, double maxSpeed) = 0;
    virtual Body& GetRigidBody() = 0;
    /// Degrees, nose along the x axis.
    virtual void Turn(float rotation) = 0;
    virtual Object& GetTransform() = 0;
    /// Damage that it takes.
    virtual void DisplayDirectDamage(double effectiveDamage) = 0;
    virtual void DisableInvincibility() = 0;
    virtual void DisplayShipDamaged() = 0;
    virtual Vec2 GetVelocity() = 0;
    virtual void DisplayDodge() = 0;
    virtual Object& GetCameraTransform() = 0;
    /// Damage that it deals.
    virtual void DisplayDamageText(double amount, bool isCritical, std::string_view targetType,
                                   std::string_view targetId) = 0;
    virtual void SetFreezeShip(bool freezeOn) = 0;
    /// Weapons are mounted here.
    virtual Object& GetWeaponContainer() = 0;
    virtual void DisplayCrit() = 0;
    virtual void DisplayTargetDestroyed() = 0;
    virtual void DisplayTargetSurvive() = 0;
    virtual void DisplayLevelUp() = 0;
};
