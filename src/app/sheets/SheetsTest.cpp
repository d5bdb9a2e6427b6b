#include <gtest/gtest.h>

#include "app/sheets/AdventureFightConfig.h"
#include "app/sheets/AlienFightConfig.h"
#include "app/sheets/ArtifactsConfig.h"
#include "app/sheets/BattlePassConfig.h"
#include "app/sheets/BossFightConfig.h"
#include "app/sheets/ChestsConfig.h"
#include "app/sheets/DailyGiftAdConfig.h"
#include "app/sheets/DailyRewardsConfig.h"
#include "app/sheets/DigEventConfig.h"
#include "app/sheets/EnemiesConfig.h"
#include "app/sheets/ExpeditionConfig.h"
#include "app/sheets/GameplayPerksConfig.h"
#include "app/sheets/GiftCardsConfig.h"
#include "app/sheets/GroupPveFightConfig.h"
#include "app/sheets/GrowthFundConfig.h"
#include "app/sheets/GuildsBossFightConfig.h"
#include "app/sheets/GuildUpgradesConfig.h"
#include "app/sheets/ItemsConfig.h"
#include "app/sheets/LeaderboardRewardConfig.h"
#include "app/sheets/LuckyDrawConfig.h"
#include "app/sheets/LuckyWheelConfig.h"
#include "app/sheets/MonthlyPassConfig.h"
#include "app/sheets/OffersConfig.h"
#include "app/sheets/PassiveIncomeConfig.h"
#include "app/sheets/PilotFightConfig.h"
#include "app/sheets/PlanetsConfig.h"
#include "app/sheets/PlayerProfileConfig.h"
#include "app/sheets/QuestConfig.h"
#include "app/sheets/ShipsConfig.h"
#include "app/sheets/SurvivalMode.h"
#include "app/sheets/UpgradesConfig.h"
#include "app/sheets/VoidBreaker.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

namespace {
struct SheetKind {
    const char* name;
    void (*load)();
};
template <class T>
SheetKind Kind() {
    return {T::SheetName, [] { LoadSheet<T>(); }};
}
const SheetKind Sheets[]{
    Kind<AdventureFightConfig_EnemyWeapons>(),
    Kind<AlienFightConfig_LevelEnemies>(),
    Kind<AlienFightConfig_LevelRewards>(),
    Kind<ArtifactsConfig_ArtifactBase>(),
    Kind<ArtifactsConfig_ArtifactStats>(),
    Kind<ArtifactsConfig_SetStats>(),
    Kind<ArtifactsConfig_SetsBase>(),
    Kind<BattlePassConfig_Content>(),
    Kind<BattlePassConfig_Discount>(),
    Kind<BattlePassConfig_RepeatReward>(),
    Kind<BossFightConfig_BossStats>(),
    Kind<BossFightConfig_LevelBoss>(),
    Kind<BossFightConfig_LevelRewards>(),
    Kind<ChestsConfig_ArtifactChestsWeights>(),
    Kind<ChestsConfig_ChestsWeights>(),
    Kind<DailyGiftAdConfig_Content>(),
    Kind<DailyRewardsConfig_DailyRewards>(),
    Kind<DailyRewardsConfig_ReplacementRewards>(),
    Kind<DigEventConfig_GenerationConfig>(),
    Kind<DigEventConfig_MilestoneRepeatableRewards>(),
    Kind<DigEventConfig_MilestoneReplacementRewards>(),
    Kind<DigEventConfig_MilestoneRewards>(),
    Kind<DigEventConfig_PlayFieldPatterns>(),
    Kind<DigEventConfig_PreviewRewards>(),
    Kind<DigEventConfig_Quests>(),
    Kind<EnemiesConfig_EnemyBase>(),
    Kind<ExpeditionConfig_Expeditions>(),
    Kind<ExpeditionConfig_RefreshPrices>(),
    Kind<ExpeditionConfig_RollPrices>(),
    Kind<ExpeditionConfig_StatueBonuses>(),
    Kind<ExpeditionConfig_StatueLevels>(),
    Kind<GameplayPerksConfig_Experience>(),
    Kind<GameplayPerksConfig_Perks>(),
    Kind<GameplayPerksConfig_PlanetPerks>(),
    Kind<GameplayPerksConfig_PlayerLevel>(),
    Kind<GameplayPerksConfig_RarityChance>(),
    Kind<GiftCardsConfig_Content>(),
    Kind<GroupPveFightConfig_LevelEnemies>(),
    Kind<GroupPveFightConfig_LevelRewards>(),
    Kind<GrowthFundConfig_Content>(),
    Kind<GrowthFundConfig_Costs>(),
    Kind<GuildUpgradesConfig_UnlockData>(),
    Kind<GuildUpgradesConfig_Upgrades>(),
    Kind<GuildsBossFightConfig_BossIds>(),
    Kind<GuildsBossFightConfig_LevelBoss>(),
    Kind<GuildsBossFightConfig_PersonalRewards>(),
    Kind<HardPlanetsConfig_CoreGeneration>(),
    Kind<HardPlanetsConfig_EnemyGeneration>(),
    Kind<HardPlanetsConfig_PlanetGeneration>(),
    Kind<HardPlanetsConfig_PlanetLevelHealth>(),
    Kind<HardPlanetsConfig_PlanetProperties>(),
    Kind<HardPlanetsConfig_PlanetRewards>(),
    Kind<PlanetsConfig_CoreGeneration>(),
    Kind<PlanetsConfig_EnemyGeneration>(),
    Kind<PlanetsConfig_PlanetGeneration>(),
    Kind<PlanetsConfig_PlanetLevelHealth>(),
    Kind<PlanetsConfig_PlanetProperties>(),
    Kind<PlanetsConfig_PlanetRewards>(),
    Kind<ItemsConfig_AdvF_DmgMultiOverrides>(),
    Kind<ItemsConfig_EquipmentStats>(),
    Kind<ItemsConfig_ItemBase>(),
    Kind<ItemsConfig_ItemProperties>(),
    Kind<ItemsConfig_ItemRecipes>(),
    Kind<ItemsConfig_UpgradePrices>(),
    Kind<ItemsConfig_WeaponStats>(),
    Kind<PowerModulesConfig_ItemBase>(),
    Kind<PowerModulesConfig_ItemRecipes>(),
    Kind<LeaderboardRewardConfig_ArenaContent>(),
    Kind<LeaderboardRewardConfig_DigEventContent>(),
    Kind<LeaderboardRewardConfig_GuildBossRewards>(),
    Kind<LeaderboardRewardConfig_SurvivalContent>(),
    Kind<LeaderboardRewardConfig_VoidBreakerContent>(),
    Kind<LuckyDrawConfig_Content>(),
    Kind<LuckyDrawConfig_Costs>(),
    Kind<LuckyDrawConfig_MiniLuckyDrawIds>(),
    Kind<LuckyDrawConfig_ReplacementRewards>(),
    Kind<LuckyWheelConfig_Content>(),
    Kind<LuckyWheelConfig_Costs>(),
    Kind<LuckyWheelConfig_GuaranteedRewards>(),
    Kind<LuckyWheelConfig_ReplacementRewards>(),
    Kind<LuckyWheelConfig_UltimateRewards>(),
    Kind<MonthlyPassConfig_Content>(),
    Kind<OffersConfig_ArenaFightOffers>(),
    Kind<OffersConfig_ChainedOffers>(),
    Kind<OffersConfig_DigEventOffers>(),
    Kind<OffersConfig_EquipmentBundleOffers>(),
    Kind<OffersConfig_EquipmentCurrencyOffers>(),
    Kind<OffersConfig_FestiveOffers>(),
    Kind<OffersConfig_LimitedSetOffers>(),
    Kind<OffersConfig_MerchantOffers>(),
    Kind<OffersConfig_NoAdsExtraOffers>(),
    Kind<OffersConfig_OnePlusOneOffers>(),
    Kind<OffersConfig_PiggyBankOffers>(),
    Kind<OffersConfig_PlanetOffers>(),
    Kind<OffersConfig_PlanetOffersHard>(),
    Kind<OffersConfig_PopcornOffers>(),
    Kind<OffersConfig_RecommendedOffers>(),
    Kind<OffersConfig_RollingOffers>(),
    Kind<OffersConfig_ShipMilestoneUpgradesOffers>(),
    Kind<OffersConfig_ShipResourcesOffers>(),
    Kind<OffersConfig_SurvivalOffers>(),
    Kind<OffersConfig_VoidBreakerOffers>(),
    Kind<PassiveIncomeConfig_ExtraRewards>(),
    Kind<PassiveIncomeConfig_PlanetRewards>(),
    Kind<PilotFightConfig_LevelEnemies>(),
    Kind<PilotFightConfig_LevelRewards>(),
    Kind<PlayerProfileConfig_BaseSettings>(),
    Kind<QuestConfig_BattlePassQuestConfig>(),
    Kind<QuestConfig_MilestoneRewards>(),
    Kind<ShipsConfig_ShipsData>(),
    Kind<ShipsConfig_ShipsUpgrades>(),
    Kind<SurvivalMode_Config_BonusOffers>(),
    Kind<SurvivalMode_Config_BossStats>(),
    Kind<SurvivalMode_Config_Discount>(),
    Kind<SurvivalMode_Config_EnemyWaves>(),
    Kind<SurvivalMode_Config_PlayerLevel>(),
    Kind<SurvivalMode_Config_PreviewRewards>(),
    Kind<SurvivalMode_Config_RewardLanesContent>(),
    Kind<SurvivalMode_UpgradesConfig_CurrencyIds>(),
    Kind<SurvivalMode_UpgradesConfig_UnlockData>(),
    Kind<SurvivalMode_UpgradesConfig_UpgradeThresholds>(),
    Kind<SurvivalMode_UpgradesConfig_Upgrades>(),
    Kind<UpgradesConfig_AttackUpgrades>(),
    Kind<UpgradesConfig_CurrencyIds>(),
    Kind<UpgradesConfig_DefenceUpgrades>(),
    Kind<UpgradesConfig_EconomyUpgrades>(),
    Kind<UpgradesConfig_UnlockData>(),
    Kind<UpgradesConfig_UpgradeThresholds>(),
    Kind<VoidBreaker_DateConfig_BonusOffers>(),
    Kind<VoidBreaker_DateConfig_Dates>(),
    Kind<VoidBreaker_DateConfig_DatesDev>(),
    Kind<VoidBreaker_DateConfig_Discount>(),
    Kind<VoidBreaker_DateConfig_PreviewRewards>(),
    Kind<VoidBreaker_DateConfig_RewardLanesContent>(),
    Kind<VoidBreaker_PlanetsConfig_CoreGeneration>(),
    Kind<VoidBreaker_PlanetsConfig_EnemyGeneration>(),
    Kind<VoidBreaker_PlanetsConfig_PlanetGeneration>(),
    Kind<VoidBreaker_PlanetsConfig_PlanetLevelHealth>(),
    Kind<VoidBreaker_UpgradesConfig_CurrencyIds>(),
    Kind<VoidBreaker_UpgradesConfig_UnlockData>(),
    Kind<VoidBreaker_UpgradesConfig_UpgradeThresholds>(),
    Kind<VoidBreaker_UpgradesConfig_Upgrades>(),
};
}  // namespace

/// Every table that is there can be read, and every file is the table of some sheet.
TEST(Sheets, AllTablesCanBeRead) {
    std::string faults;
    for (const SheetKind& sheet : Sheets) {
        if (!Assets::Exists(std::string("sheets/") + sheet.name + ".csv")) continue;
        try {
            sheet.load();
        } catch (const std::exception& error) {
            faults += std::string(error.what()) + "\n";
        }
    }
    for (const std::string& file : Files::List(Assets::Path("sheets"), ".csv")) {
        const std::string name = file.substr(0, file.size() - 4);
        if (std::none_of(std::begin(Sheets), std::end(Sheets), [&](const SheetKind& s) { return s.name == name; }))
            faults += file + " belongs to no sheet\n";
    }
    EXPECT_EQ(faults, "");
}
