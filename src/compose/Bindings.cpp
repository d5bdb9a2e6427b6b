#include "compose/Bindings.h"

#include "app/pools/Pools.h"
#include "app/shell/Platform.h"
#include "backend/cloud/CloudSave.h"
#include "backend/identity/Authentication.h"
#include "backend/reports/Analytics.h"
#include "backend/reports/Sessions.h"
#include "combat/effects/VfxController.h"
#include "combat/effects/VfxEvents.h"
#include "combat/enemies/Enemy.h"
#include "combat/perks/PerksRepository.h"
#include "combat/perks/Rerolls.h"
#include "combat/run/Experience.h"
#include "combat/run/RunState.h"
#include "combat/ship/GameCamera.h"
#include "combat/ship/Gravity.h"
#include "combat/ship/Pause.h"
#include "combat/ship/ShipService.h"
#include "combat/ship/Steering.h"
#include "combat/weapons/WeaponViews.h"
#include "compose/Startup.h"
#include "drilling/field/CoreAbility.h"
#include "drilling/run/HitResolution.h"
#include "drilling/run/RunInstallers.h"
#include "drilling/run/TargetSearch.h"
#include "drilling/stones/ResourceHarvest.h"
#include "economy/conditions/ConditionFactory.h"
#include "economy/conditions/FeatureUnlock.h"
#include "economy/effects/VisualEffects.h"
#include "economy/limits/UsageLimits.h"
#include "economy/quests/QuestCounters.h"
#include "economy/quests/Quests.h"
#include "economy/rewards/Rewards.h"
#include "economy/unlocks/Tutorials.h"
#include "economy/upgrades/Upgrades.h"
#include "economy/wallet/Wallet.h"
#include "engine/services/Identity.h"
#include "engine/services/Reports.h"
#include "engine/services/SaveDatabase.h"
#include "engine/services/SystemDialogs.h"
#include "menu/home/BottomHud.h"
#include "menu/home/ResumeRun.h"
#include "menu/settings/AccountDeletion.h"
#include "perks/service/PerkInstaller.h"
#include "persistence/SaveCommands.h"
#include "persistence/SaveMoments.h"
#include "planets/data/PlanetMilestones.h"
#include "planets/data/PlanetServices.h"
#include "power/artifacts/ArtifactSets.h"
#include "power/boosters/LifetimeBoosters.h"
#include "power/chests/ChestCounters.h"
#include "power/chests/ChestGenerator.h"
#include "power/equipment/EquipmentService.h"
#include "power/equipment/ItemStats.h"
#include "power/rewards/PowerRewards.h"
#include "power/ships/ShipStatService.h"
#include "power/stats/PowerBreakdown.h"
#include "power/stats/PowerViews.h"
#include "power/upgrades/SkillTree.h"
#include "prompts/notices/Notifications.h"
#include "prompts/PromptService.h"
#include "prompts/RateUs.h"
#include "ui/audio/Audio.h"
#include "ui/audio/Music.h"
#include "ui/feedback/Blocker.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/BottomHudEvents.h"
#include "ui/settings/GameSettings.h"
#include "ui/texts/Localization.h"

namespace {
template <class T, class... I>
void Bind(Container& container) {
    if constexpr (sizeof...(I) > 0)
        container.Bind<T>().template As<I...>();
    else
        container.Bind<T>();
}
template <class T>
void BindWithOwnContainer(Container& container) {
    container.BindFactory<DynamicDiContainerInjector>(
        [](Container& c) { return new DynamicDiContainerInjector(c.Get<DynamicDiContainerResolver>(), c); });
}
constexpr auto InstallInjector = BindWithOwnContainer<DynamicDiContainerInjector>;

constexpr Installer Project[]{
    {"AppStateHandler", Bind<AppStateHandler>},
    {"ProjectInstallerEvents", Bind<ProjectInstallerEvents>},
    {"CameraService", Bind<CameraService>},
    {"PoolService",
     [](Container& c) {
         c.BindFactory<PoolService>(
             [](Container& s) { return new PoolService(s.Get<World>(), s.Get<Templates>(), s); });
     }},
    {"AudioConfig", ConfigAssetHelper::InstallConfig<AudioConfig>},
    {"AudioService", Bind<AudioService>},
    {"EnvironmentService", Bind<EnvironmentService, IEnvironmentService>},
    {"DynamicLazyInjectInstaller",
     [](Container& c) {
         c.BindFactory<DynamicDiContainerResolver>(
             [](Container& s) { return new DynamicDiContainerResolver(s.Get<AppStateHandler>(), s); });
         c.Bind<DynamicLazyInjectFactory>();
         InstallInjector(c);
     }},
    {"ConfigLoaderService", Bind<ConfigLoaderService>},
    {"PopupService", Bind<PopupService>},
    {"PopupWrapper", [](Container& c) { InstallPopupViews(c, "PopupViews_Shared"); }},
    {"AdsMediationInstaller", Bind<IAdsEvents>},
    {"IapEvents", Bind<IIapEvents>},
    {"SocialPlatformService", Bind<SocialPlatformService>},
    {"AnalyticsService", Bind<AnalyticsService>},
    {"AnalyticsPlatformService", Bind<AnalyticsPlatformService>},
    {"AttributionService", Bind<AttributionService>},
    {"GameSceneHelper", Bind<GameSceneHelper>},
    {"LoadingScreenInstaller",
     [](Container& c) {
         c.Bind<LoadingScreenEvents>();
         c.BindFactory<LoadingScreenService>([](Container& s) {
             return new LoadingScreenService(s.Get<ILoadingScreenEvents>(), s.Get<GameSceneHelper>(),
                                             s.Get<PopupService>(), s.Get<Templates>(), s.Get<World>(), s,
                                             s.Get<Clock>(), s.Get<AppStateHandler>(), s.Get<CrashReportHelper>());
         });
     }},
    {"SceneMusic", Bind<SceneMusic>},
    {"CrashReportHelper", Bind<CrashReportHelper>},
    {"ProjectStart", Bind<ProjectStart>},
};

constexpr Installer SaveGame[]{
    {"DynamicDiContainerInjector", InstallInjector},
    {"SaveGameBatchInitializer", Bind<SaveGameBatchInitializer>},
    {"SaveGameService", Bind<SaveGameService, ICommandApplier>},
    {"CloudSaveUpdater", Bind<CloudSaveUpdater>},
    {"PlanetRepository", InstallPlanetRepositories},
    {"PlanetOfferRepository"},
    {"HardPlanetOfferRepository"},
    {"DailyGemsRepository"},
    {"VersionConfigRepository"},
    {"PlayerWalletRepository", Bind<PlayerWalletRepository, IPlayerWalletRepository>},
    {"TimerRepository", Bind<TimerRepository, ITimerRepository>},
    {"RateUsRepository", Bind<RateUsRepository, IRateUsRepository>},
    {"SessionTrackerRepository", Bind<SessionTrackerRepository, ISessionTrackerRepository>},
    {"GameSettingsRepository", Bind<GameSettingsRepository, IGameSettingsRepository>},
    {"ShopRepository"},
    {"LocalNotificationsRepository", Bind<LocalNotificationsRepository, ILocalNotificationsRepository>},
    {"UsageLimitRepository", Bind<UsageLimitRepository, IUsageLimitRepository>},
    {"AdsRepository"},
    {"TutorialRepository", Bind<TutorialRepository, ITutorialRepository>},
    {"IapRepository"},
    {"ChestRewardsRepository", Bind<ChestRewardsRepository, IChestRewardRepository>},
    {"PredefinedChestRewardsRepository", Bind<PredefinedChestRewardsRepository, IPredefinedChestRewardsRepository>},
    {"UpgradesRepository", Bind<UpgradesRepository, IUpgradesRepository>},
    {"PromptRepository", Bind<PromptRepository, IPromptRepository>},
    {"ConditionRepository", Bind<ConditionRepository, IConditionRepository>},
    {"QuestRepository", Bind<QuestRepository, IQuestRepository>},
    {"ShipsRepository", Bind<ShipsRepository, IShipRepository, IShipDeaths>},
    {"LuckyDrawRepository"},
    {"BattlePassRepository"},
    {"EquipmentRepository", Bind<EquipmentRepository, IEquipmentRepository>},
    {"DailyRewardRepository"},
    {"ShipCurrencyOfferRepository"},
    {"EquipmentCurrencyOfferRepository"},
    {"ShipUpgradeMilestoneOfferRepository"},
    {"ScheduleEventRepository"},
    {"PilotFightRepository"},
    {"AlienFightRepository"},
    {"GrowthFundRepository"},
    {"ArenaFightRepository"},
    {"HapticsRepository", Bind<HapticsRepository, IHapticsRepository>},
    {"GroupPveFightRepository"},
    {"GuildsRepository"},
    {"SurvivalModeRepository"},
    {"ExpeditionRepository"},
};

constexpr Installer Game[]{
    {"PlayTimeTrackerInstaller",
     [](Container& c) {
         c.Bind<PlayTimeTrackerService>();
         c.Bind<PlayTimeTrackerRepository>().As<IPlayTimeTrackerRepository>();
     }},
    {"FeatureUnlockService", Bind<FeatureUnlockService>},
    {"ItemStatService", Bind<ItemStatService, IItemStats>},
    {"AuthenticationEvents", Bind<AuthenticationEvents>},
    {"IdentityAuthenticationProcessor"},
    {"AuthenticationService", Bind<AuthenticationService, IAuthenticationService>},
    {"IosAuthenticationProvider"},
    {"LocalizationService", Bind<LocalizationService>},
    {"TutorialTrackerService", Bind<TutorialTrackerService, ITutorialTrackerService>},
    {"IapInstaller"},
    {"AnalyticsInstaller",
     [](Container& c) {
         c.Bind<AnalyticsEventsSender>();
         c.Bind<NavigationAnalyticsService>();
     }},
    {"SessionTrackerInstaller", Bind<SessionTrackerService>},
    {"UpgradesInstaller", InstallUpgrades},
    {"SkillTreeInstaller", InstallSkillTree},
    {"EquipmentInstaller", InstallEquipment},
    {"PlanetInstaller", InstallPlanets},
    {"PlayerWalletInstaller", InstallPlayerWallet},
    {"ChestRewardInstaller", InstallChestRewards},
    {"RewardInstaller",
     [](Container& c) {
         InstallRewards(c);
         InstallPowerRewards(c);
     }},
    {"ConditionInstaller", InstallConditions},
    {"PromptsInstaller", InstallPrompts},
    {"TimerInstaller", InstallTimers},
    {"UsageLimitInstaller", InstallUsageLimits},
    {"VisualEffectsInstaller", Bind<VisualEffectsEvents>},
    {"GameAdsInstaller"},
    {"ArtifactInstaller", InstallArtifacts},
    {"ArtifactSetInstaller", InstallArtifactSets},
    {"ConnectionInstaller"},
    {"ProfanityInstaller"},
    {"LifetimeBoosterInstaller", Bind<LifetimeBoosterService, ILifetimeBoosterService>},
    {"PiggyBankOfferInstaller"},
    {"HapticsInstaller",
     [](Container& c) {
         ConfigAssetHelper::InstallResourceConfig<HapticsConfig>(c);
         c.Bind<HapticsService>();
     }},
    {"AudioController", Bind<AudioController>},
    {"GuildsInstaller"},
    {"ExpeditionInstaller"},
    {"NoAdsExtraRewardsService"},
    {"PlayerProfileEndpoint"},
    {"LeaderboardEndpoints"},
    {"RemoteConfig"},
    {"ItemConfigurationsAsset", Bind<ItemConfigurationsAsset, IItemConfigurations>},
    {"ShipStatInstaller", InstallShipStats},
    {"ShipGameInstaller", InstallShipGame},
    {"StatsProxyInstaller", InstallStatsProxy},
    {"StatsCollectionViewConfig",
     [](Container& c) { ConfigAssetHelper::InstallResourceConfig<StatsCollectionViewConfig>(c); }},
    {"QuestInstaller", InstallQuests},
    {"QuestCounterInstaller", Bind<QuestCountersEvents>},
    {"BattlePassQuestInstaller"},
    {"QuestMilestoneRewardsInstaller"},
    {"DigEventQuestInstaller"},
    {"PowerSourceBreakdownInstaller", InstallPowerSourceBreakdown},
    {"PlayerProfileInstaller"},
    {"GuildUpgradesInstaller"},
    {"VersionConfigInstaller"},
    {"AdventuresBonusContainer"},
    {"GameIapInstaller"},
    {"PlanetOfferInstaller"},
    {"DailyRewardQueryInstaller"},
    {"BattlePassQueryInstaller"},
    {"MonthlyPassQueryInstaller"},
    {"BonusApplierInstaller"},
    {"GiftCardsInstaller"},
    {"VoidBreakerRepository"},
    {"InMemoryPerksRepository", Bind<IPerksRepository>},
    {"InMemoryLevelProgressionRepository", Bind<InMemoryLevelProgressionRepository, ILevelProgressionRepository>},
    {"InMemoryLevelProgressionReviveRepository", Bind<InMemoryLevelProgressionReviveRepository, IReviveRepository>},
    {"GameplayPerkRerollService", Bind<GameplayPerkRerollService>},
    {"BlockerInstaller", Bind<BlockerService, ILoadingBlocker>},
    {"LocalNotificationsInstaller", InstallLocalNotifications},
    {"AccountDeletion", Bind<AccountDeletion>},
};

constexpr Installer MainMenu[]{
    {"DynamicDiContainerInjector", InstallInjector},
    {"CampaingnModeTrackerService", Bind<CampaingnModeTrackerService, IGameModeTrackerService>},
    {"UpgradesAnalyticsController", Bind<UpgradesAnalyticsController>},
    {"PopupWrapper", [](Container& c) { InstallPopupViews(c, "PopupViews_Menu"); }},
    {"MainMenuTutorialReadOnlyRepository"},
    {"BottomHudEvents", Bind<BottomHudEvents>},
    {"PlanetMilestoneService", Bind<PlanetMilestoneService>},
    {"PlanetHardMilestoneService", Bind<PlanetHardMilestoneService>},
    {"DailyRewardInstaller"},
    {"LuckyDrawInstaller"},
    {"LuckyWheelInstaller"},
    {"BattlePassInstaller"},
    {"GrowthFundInstaller"},
    {"MonthlyPassInstaller"},
    {"RateUsInstaller", InstallRateUs},
    {"ShopRewardsInstaller"},
    {"ShopInstaller"},
    {"VoidBreakerMainMenuInstaller"},
    {"SurvivalMainMenuInstaller"},
    {"RollingOfferInstaller"},
    {"PopcornOfferInstaller"},
    {"OnePlusOneOfferInstaller"},
    {"MerchantOffersInstaller"},
    {"LimitedOfferSetInstaller"},
    {"ShipCurrencyOfferInstaller"},
    {"EquipmentCurrencyOfferInstaller"},
    {"ShipUpgradeMilestoneOfferInstaller"},
    {"EquipmentBundleOfferInstaller"},
    {"ChainedOffersInstaller"},
    {"AdventuresInstaller"},
    {"PilotFightMenuInstaller"},
    {"AlienFightMenuInstaller"},
    {"DailyGiftAdInstaller"},
    {"RestoreRunProgressInstaller", InstallRestoreRunProgress},
    {"DigEventInstaller"},
    {"PassiveIncomeInstaller"},
    {"BossFightInstaller"},
    {"ArenaFightMenuInstaller"},
    {"LeaderboardInstaller"},
    {"MainMenuTutorialInstaller"},
    {"GroupPveFightMenuInstaller"},
    {"MigrationNotificationInstaller", InstallMigrationNotification},
    {"MailboxInstaller"},
    {"MailboxAutoMessagesInstaller"},
    {"GuildsBossFightInstaller"},
    {"FestiveOfferInstaller"},
    {"DailyGemsService"},
};

constexpr Installer CampaignMode[]{
    {"CampaingnModeTrackerService", Bind<CampaingnModeTrackerService, IGameModeTrackerService>},
    {"DynamicDiContainerInjector", InstallInjector},
    {"PopupWrapper", [](Container& c) { InstallPopupViews(c, "PopupViews_CampaignMode"); }},
    {"VfxEvents", InstallFightEffects},
    {"CampaignShipDamageResolver", Bind<CampaignShipDamageResolver, IShipDamageResolver>},
    {"CampaignWeaponTargetResolver", Bind<CampaignWeaponTargetResolver, IWeaponTargetResolver>},
    {"CampaignWeaponDamageResolver", Bind<CampaignWeaponDamageResolver, IWeaponDamageResolver>},
    {"WeaponEvents", InstallWeapons},
    {"WeaponEnergyView"},
    {"InputEvents", Bind<InputEvents>},
    {"CampaignPerkExperienceConfig", ConfigAssetHelper::InstallConfig<CampaignPerkExperienceConfig>},
    {"WrapperCampaignPerkExperienceConfig", Bind<WrapperCampaignPerkExperienceConfig, IPerkExperienceConfig>},
    {"BonusReviveApplierService"},
    {"BonusPerkRerollApplierService"},
    {"GravityService", Bind<GravityService>},
    {"EnemyStatsInstaller", InstallEnemyStats},
    {"AbilityConfig", [](Container& c) { ConfigAssetHelper::InstallResourceConfig<AbilityConfig>(c); }},
    {"LevelProgressionInstaller", InstallLevelProgression},
    {"CampaignPerkInstaller", Bind<CampaignPerkExperienceService, IPerkExperienceService>},
    {"SpawnerInstaller", InstallSpawner},
    {"SharedPerkInstaller", InstallPerks},
    {"PauseInstaller", InstallPause},
    {"ShopRewardsInstaller"},
    {"ShopInstaller"},
    {"TutorialInstaller"},
    {"MonthlyPassInstaller"},
    {"DailyGemsService"},
    {"ReviveService", Bind<ReviveService, IReviveService>},
    {"ResourceHarvest", InstallResourceHarvest},
};
}  // namespace

void InstallProject(Container& container) { InstallAll(Project, container); }
void InstallEntry(Container& container) {
    InstallAll(SaveGame, container);
    InstallAll(Game, container);
}
void InstallMainMenu(Container& container) { InstallAll(MainMenu, container); }
void InstallCampaignMode(Container& container) { InstallAll(CampaignMode, container); }
