#pragma once
#include "modes/battle/Battle.h"
#include "modes/battle/BattleMode.h"

class IEquipmentService;
class ItemStatService;
struct PvpProfile;
struct WeaponViewConfig;

/// Weapons count differently where nobody aims them, by their families.
struct WeaponFamilyFactors {
    OrderedMap<std::string, double> factors;
    void Load();
    double Of(const std::string& family) const;
};

/// Weapons that only insects have.
struct AdventureFightEnemyWeaponConfigurationAsset {
    OrderedMap<std::string, OrderedMap<StatType, double>> weapons;
    void Load();
    /// Throws for an unknown one.
    WeaponValues GetValues(const std::string& weaponId) const;
};

/// Who fights, and where he stands: the player's ships with all their power, and the foes of a level.
class LineUp {
public:
    LineUp(ShipStatService& ships, ShipStatsProxy& stats, IEquipmentService& equipment, ItemStatService& items,
           ConfigReference<WeaponViewConfig>& views, ConfigReference<WeaponFamilyFactors>& factors,
           ConfigReference<AdventureFightEnemyWeaponConfigurationAsset>& foeWeapons,
           ConfigReference<AlienFightEnemyViewConfig>& insects, ConfigReference<ShipSpawnConfig>& looks)
        : _ships(ships),
          _stats(stats),
          _equipment(equipment),
          _items(items),
          _views(views),
          _factors(factors),
          _foeWeapons(foeWeapons),
          _insects(insects),
          _looks(looks) {}
    /// The selected ship with the weapons of its slots, then those that fly along with their own weapon alone.
    BattleSide GetPlayerSide(const BattleMode& mode, const BattleSettings& settings,
                             const std::vector<std::string>& wingmates = {}) const;
    /// Another player's ship, as his profile tells it. What the game does not know is left out.
    BattleSide GetRival(const BattleMode& mode, const BattleSettings& settings, const PvpProfile& rival) const;
    BattleSide GetFoes(const BattleMode& mode, const BattleSettings& settings, const std::vector<Foes>& foes,
                       int level) const;
    /// An item at its level.
    ArmSetup GetArm(const std::string& weaponId, int level, double modeFactor, double minDamage) const;

private:
    FighterSetup GetShip(const IShipStatsProxy& stats, const std::string& shipId, const BattleMode& mode,
                         const BattleSettings& settings) const;
    ArmSetup GetFoeArm(const FoeWeapon& weapon, const BattleSettings& settings, double minDamage) const;

    ShipStatService& _ships;
    ShipStatsProxy& _stats;
    IEquipmentService& _equipment;
    ItemStatService& _items;
    ConfigReference<WeaponViewConfig>& _views;
    ConfigReference<WeaponFamilyFactors>& _factors;
    ConfigReference<AdventureFightEnemyWeaponConfigurationAsset>& _foeWeapons;
    ConfigReference<AlienFightEnemyViewConfig>& _insects;
    ConfigReference<ShipSpawnConfig>& _looks;
};
