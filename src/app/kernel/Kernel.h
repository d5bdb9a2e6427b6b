#pragma once
#include "engine/core/Enum.h"

/// Sub-tiers have numbers of their own; compare by RarityExtensions only.
ENUM(Rarity, Unique = -1, Common = 0, Uncommon = 1, Rare = 2, Epic = 3, Legendary = 4, Mythic = 5, Epic1 = 3001,
     Epic2 = 3002, Legendary1 = 4001, Legendary2 = 4002, Legendary3 = 4003, Mythic1 = 5001, Mythic2 = 5002,
     Mythic3 = 5003)

ENUM(PropertyTag, None = 0, Energy = 1, Physical = 2, Explosive = 3, Weapon = 500, RocketLauncher = 501, Laser = 502,
     Flamethrower = 503, EnergyBolt = 504, Gatling = 505, Ship = 1000)

ENUM(StatType, WeaponDamage = 1, WeaponDamagePercentage = 2, WeaponRange = 3, WeaponFireRate = 4, WeaponShotAmount = 5,
     WeaponExplosionDamage = 6, WeaponExplosionRadius = 7, WeaponPenetration = 9, WeaponSpread = 10, WeaponEnergy = 11,
     WeaponActivationSeconds = 12, ShipDamage = 13, ShipDamagePercentage = 14, ShipHealth = 15,
     ShipHealthPercentage = 16, ShipDefence = 17, ShipDefencePercentage = 18, ShipCriticalRate = 19,
     ShipHealPercentage = 20, ShipEmergencyHeal = 21, ShipDamageReductionPercentage = 22, ShipCriticalDamage = 23,
     DodgeChance = 24, PilotFightDamagePercentage = 25, PilotFightDamageReductionPercentage = 26,
     AlienFightDamagePercentage = 27, AlienFightDamageReductionPercentage = 28, BossFightDamagePercentage = 29,
     BossFightDamageReductionPercentage = 30, ResourceIncome = 31, ShipDamagePercentageToxic = 32,
     ShipDefencePercentageToxic = 33, ShipHealthPercentageToxic = 34, ShipDamagePercentageOrganic = 35,
     ShipDefencePercentageOrganic = 36, ShipHealthPercentageOrganic = 37, ShipDamagePercentageDiamond = 38,
     ShipDefencePercentageDiamond = 39, ShipHealthPercentageDiamond = 40, ArenaFightDamagePercentage = 41,
     ArenaFightDamageReductionPercentage = 42, BlueprintChancePercentage = 43,
     BlueprintDuplicationChancePercentage = 44, ShipOrbChancePercentage = 45, ShipOrbDuplicationChancePercentage = 46,
     WeaponRechargeRatePercentage = 47, WeaponActivationSecondsPercentage = 48, WeaponFireRatePercentage = 49,
     WeaponDamageBoostPercentage = 50, ExperienceGainPercentage = 51, WeaponDamageBoost = 52, WeaponRechargeRate = 53,
     ShipDamagePercentageIce = 54, ShipDefencePercentageIce = 55, ShipHealthPercentageIce = 56,
     ShipMovementSpeedIce = 57, MovementSpeed = 58)

namespace RarityExtensions {
/// Unique −1, Common 0 … Mythic3 13; an unknown number counts as Common.
int NormalizeRarity(Rarity rarity);
inline bool IsHigherThan(Rarity a, Rarity b) { return NormalizeRarity(a) > NormalizeRarity(b); }
inline bool IsHigherOrEqualThan(Rarity a, Rarity b) { return NormalizeRarity(a) >= NormalizeRarity(b); }
inline bool IsLowerThen(Rarity a, Rarity b) { return NormalizeRarity(a) < NormalizeRarity(b); }
std::string ToLocalizedString(Rarity rarity);
}  // namespace RarityExtensions

/// Names of physics layers (assets/config/PhysicsLayers.json).
namespace LayerConstants {
inline constexpr const char* PlayerProjectile = "PlayerProjectile";
inline constexpr const char* EnemyProjectile = "EnemyProjectile";
inline constexpr const char* Player = "Player";
inline constexpr const char* Enemy = "Enemy";
inline constexpr const char* SurvivalEnemy = "SurvivalEnemy";
}  // namespace LayerConstants

/// Large numbers as players read them: 1.23K, 4.5aa. Below 1000 they are whole.
namespace NotationHelper {
std::string ToNotationFloor(double number);
std::string ToNotationCeiling(double number);
/// A stat. Below 10 its decimals matter: up to two are shown.
std::string ToNotationStat(double number);
}  // namespace NotationHelper

/// Times as players read them.
namespace TimeTexts {
std::string ToCountdownString(double seconds);       // 2d 07h 33m
std::string ToShortCountdownString(double seconds);  // 2d 07h
std::string ToGameTimerString(double seconds);       // 55:33:20
std::string ToDurationString(double seconds);        // 2d 7h 33m, without what is zero at the end
}  // namespace TimeTexts
