#include "backend/profiles/PlayerProfile.h"
#include "economy/wallet/Wallet.h"
#include "persistence/records/Power.h"
#include "persistence/records/Social.h"
#include "persistence/SaveCommands.h"
#include "power/artifacts/Artifacts.h"
#include "power/stats/ShipStatsProxy.h"

class PlayerDataExtractor : public IPlayerDataExtractor {
public:
    PlayerDataExtractor(ICommandApplier& save, ShipStatService& ships, IShipStatsProxy& stats,
                        IArtifactService& artifacts, PlayerWalletService& wallet)
        : _save(save), _ships(ships), _stats(stats), _artifacts(artifacts), _wallet(wallet) {}

    PlayerData Extract() const override {
        const auto& profile = _save.Get<PlayerProfileSave>();
        const ShipData& ship = _ships.GetSelectedShipData();
        PlayerData player{.displayName = profile.DisplayName,
                          .avatarId = profile.AvatarId,
                          .frameId = profile.FrameId,
                          .powerLevel = profile.PowerLevel,
                          .uniqueCoresDestroyed = profile.UniqueCoresDestroyed,
                          .shipData = {ship.ShipId, ship.Level()}};
        for (const SlotGroupSaveData& slot : _save.Get<EquipmentSave>().SlotGroups)
            player.slotData.push_back({slot.Type, slot.Index, slot.Level, slot.ItemId});
        for (const StatGroup group : ValuesOf<StatGroup>())
            if (const double value = _stats.GetStat(group); value != 0)
                player.statData.push_back({std::string(NameOf(group)), value});
        for (const Artifact& artifact : _artifacts.GetArtifacts())
            player.artifactData.push_back({artifact.Key, double(artifact.Level())});
        for (const char* currency : {"Gems", "ChestCommonKey", "PowerModuleChest1Key", "ArtifactChestKey",
                                     "ChestAdvancedKey", "ChestSuperiorKey"})
            player.resourceData.push_back({currency, _wallet.GetCurrencyAmount(currency)});
        return player;
    }

private:
    ICommandApplier& _save;
    ShipStatService& _ships;
    IShipStatsProxy& _stats;
    IArtifactService& _artifacts;
    PlayerWalletService& _wallet;
};

void InstallPlayerData(Container& container) { container.Bind<PlayerDataExtractor>().As<IPlayerDataExtractor>(); }
