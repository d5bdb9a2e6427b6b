#pragma once
#include "app/config/ConfigReference.h"
#include "power/ships/ShipData.h"

class ICommandApplier;

class AnalyticsEventsSender;
class IEquipmentService;
class PlayerWalletService;

class ShipsRepository {
public:
    explicit ShipsRepository(ICommandApplier& save) : _save(save) {}
    void IncrementDeathCount();
    int GetDeathCount() const;
    void SetShipUnlocked(const std::string& shipId);
    bool GetShipUnlocked(const std::string& shipId) const;
    void SetEquippedShip(const std::string& shipId);
    std::string GetEquippedShip() const;
    std::vector<std::string> GetAllAvailableShips() const;
    void SetShipUpgradeLevel(const std::string& shipId, int level);
    int GetShipUpgradeLevel(const std::string& shipId) const;

private:
    ICommandApplier& _save;
};

/// With the ship's id, after everything else has changed.
class ShipStatEvents {
public:
    Subject<std::string> OnShipEquipped, OnShipUnlocked, OnShipLevelIncreased;
};

ENUM(ShipState, Equipped, Available, Locked)

/// The player's ships: which he owns, their levels, and which one flies. A ship's state moves only forward.
class ShipStatService {
public:
    using GlobalStats = OrderedMap<ShipStatType, double>;
    ShipStatService(StatConfigurationAsset& catalogue, ShipsRepository& repository,
                    ConfigReference<ShipUnlockConfig>& unlocks, ShipStatEvents& events,
                    ConfigReference<BaseShipConfig>& base, IEquipmentService& equipment,
                    AnalyticsEventsSender& analytics, PlayerWalletService& wallet)
        : _ships(catalogue.GetAllShipsData()),
          _repository(repository),
          _unlocks(unlocks),
          _events(events),
          _base(base),
          _equipment(equipment),
          _analytics(analytics),
          _wallet(wallet) {}
    void Initialize();

    const std::vector<ShipData>& GetAllShipsData() const { return _ships; }
    /// What all owned ships together lend to the one that flies. Every global kind is there.
    const GlobalStats& GetGlobalShipStats() const { return _globalStats; }
    const BaseShipConfig& GetBaseShipConfig() const { return _base.Value(); }
    /// Throws std::out_of_range for an unknown id, as do the others that take one.
    const ShipData& GetShipData(std::string_view shipId) const;
    const ShipData& GetSelectedShipData() const { return GetShipData(_selectedShip); }
    bool IsShipUnlocked(std::string_view shipId) const { return GetShipData(shipId).IsUnlocked(); }
    ShipState GetShipState(std::string_view shipId) const;

    /// Weapons beyond the new ship's slots are taken off.
    void SetSelectedShip(const std::string& shipId);
    /// For nothing, as a prize.
    void UnlockShip(const std::string& shipId);
    /// Pays with gems, unlocks and selects it. False if it is owned, not sold for gems, or too dear.
    bool Buy(const std::string& shipId);
    /// Pays for one level. False where CanUpgradeShip is.
    bool RaiseLevel(const std::string& shipId);

    const ShipUnlockData& GetShipUnlockData(std::string_view shipId) const {
        return _unlocks->GetShipUnlockData(shipId);
    }
    /// 0, with a line in the log, for a ship that gems do not buy.
    double GetGemsPrice(std::string_view shipId) const;
    /// "EpicShipFalcon", with a line in the log, for a ship that the store does not sell.
    std::string GetShipProductId(std::string_view shipId) const;
    static bool IsGlobalStat(ShipStatType type);
    static bool IsStandardShip(std::string_view shipId) { return shipId == ShipData::StartingShip; }
    bool CanUpgradeShip(const ShipData& ship) const;
    bool CanUpgradeAnyShip() const;
    /// Another player's ship, as his profile tells it. An unknown one shows as the starting ship, a level that cannot
    /// be as the nearest that can.
    ShipData GetShipDataCopy(std::string_view shipId, double level) const;

private:
    ShipData& Ship(std::string_view shipId) { return const_cast<ShipData&>(GetShipData(shipId)); }
    const ShipData* Find(std::string_view shipId) const;
    void SumGlobalStats();
    std::vector<ShipData>& _ships;
    ShipsRepository& _repository;
    ConfigReference<ShipUnlockConfig>& _unlocks;
    ShipStatEvents& _events;
    ConfigReference<BaseShipConfig>& _base;
    IEquipmentService& _equipment;
    AnalyticsEventsSender& _analytics;
    PlayerWalletService& _wallet;
    std::string _selectedShip = ShipData::StartingShip;
    GlobalStats _globalStats;
};

void InstallShipStats(Container& container);
