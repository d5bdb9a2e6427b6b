#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "persistence/records/Power.h"
#include "power/equipment/Equipment.h"
#include "power/equipment/ItemCatalogue.h"

class Container;
class ICommandApplier;

class EquipmentRepository {
public:
    explicit EquipmentRepository(ICommandApplier& save) : _save(save) {}
    std::vector<SlotGroupSaveData> GetSlots() const;
    void SaveSlots(std::vector<SlotGroupSaveData> slots);
    std::vector<ItemsSaveData> LoadItems() const;
    void SaveItems(std::vector<ItemsSaveData> items);
    void SaveMergeTokens(std::vector<MergeTokenSaveData> tokens);
    std::vector<MergeTokenSaveData> LoadMergeTokens() const;

private:
    ICommandApplier& _save;
};

/// Beside what the player wears.
ENUM(LoadoutComparison, Worse, EmptySlot, Better)

/// What the player owns and wears. It alone changes both, and saves every change.
class EquipmentService : public IEquipmentService {
public:
    static constexpr int ModuleSlots = 10, WeaponSlots = 2;
    EquipmentService(EquipmentRepository& repository, EquipmentEvents& events, ItemCatalogue& catalogue,
                     SlotConfigurationAsset& prices)
        : _repository(repository), _events(events), _catalogue(catalogue), _prices(prices) {}
    void Initialize();

    const ::Equipment& Equipment() const override { return _equipment; }
    ::Loadout& Loadout() override { return _loadout; }
    const ItemData& GetItemData(std::string_view id) const override { return _catalogue.GetItemData(id); }

    /// Whatever it displaces leaves without an event. A slot that there is not is refused with a line in the log.
    void EquipItem(const ItemRef& item, int slotIndex);
    void UnequipItem(const ItemRef& item);
    /// Into the first slot that is empty or holds the old one, which stays where it is if another was empty.
    void SwapItem(const ItemRef& oldItem, const ItemRef& newItem);
    LoadoutComparison IsBetterThanItemInLoadout(const Item& item);

    void AddItem(ItemRef item) override;
    // "Silently" raises no event: whoever changes much at once raises one at the end.
    void AddItemSilently(ItemRef item);
    void AddItemCollectionSilently(const std::vector<ItemRef>& items);
    /// It keeps its slot, if it has one.
    void RemoveItemSilently(const ItemRef& item);
    void AddMergeTokenCollection(const std::vector<MergeTokenRef>& tokens);
    void RemoveMergeToken(const MergeTokenRef& token);
    void MarkEquipmentItemsAsViewed() { MarkAsViewed(_equipment.Items); }
    void MarkPowerModulesAsViewed() { MarkAsViewed(_equipment.PowerModules); }

    void SaveItems();
    void SaveLoadout();

private:
    void LoadItems();
    void LoadLoadout();
    void SaveMergeTokens();
    void MarkAsViewed(const std::vector<ItemRef>& items);
    EquipmentRepository& _repository;
    EquipmentEvents& _events;
    ItemCatalogue& _catalogue;
    SlotConfigurationAsset& _prices;
    ::Equipment _equipment;
    // of another version; they stay in the save
    std::vector<ItemsSaveData> _unknownItems;
    std::vector<MergeTokenSaveData> _unknownTokens;
    std::vector<SlotGroupSaveData> _unknownSlots;
    ::Loadout _loadout;
};

/// When power modules open: assets/config/PowerModulesUnlockConfig.json.
struct PowerModulesUnlockConfig : BaseUnlockConfig {};

class PowerModulesUnlockService {
public:
    PowerModulesUnlockService(FeatureUnlockService& unlocks, IEquipmentService& equipment,
                              ConfigReference<PowerModulesUnlockConfig>& config)
        : _unlocks(unlocks), _equipment(equipment), _config(config) {}
    /// Also for who won a module before its time.
    bool IsUnlocked() const;
    std::string GetLockedConditionDescription() const;

private:
    FeatureUnlockService& _unlocks;
    IEquipmentService& _equipment;
    ConfigReference<PowerModulesUnlockConfig>& _config;
};

/// When the equipment tab opens: assets/config/EquipmentTutorialUnlockConfig.json.
struct EquipmentTutorialUnlockConfig : BaseUnlockConfig {};

/// The service with its events, its prices, merging and all that belongs to them. The repository, the catalogue and the
/// items' stats have places of their own.
void InstallEquipment(Container& container);
