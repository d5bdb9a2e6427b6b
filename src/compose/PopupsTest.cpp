#include <gtest/gtest.h>

#include "backend/cloud/CloudSave.h"
#include "backend/reports/Analytics.h"
#include "backend/time/Timers.h"
#include "combat/revives/RevivePopup.h"
#include "compose/TestGame.h"
#include "drilling/run/RunState.h"
#include "economy/rewards/ClaimPopup.h"
#include "engine/core/Files.h"
#include "engine/Engine.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Scroll.h"
#include "engine/ui/Texts.h"
#include "events/draw/LuckyDraw.h"
#include "events/expeditions/ExpeditionViews.h"
#include "events/vault/DigViews.h"
#include "events/weeks/Holdout.h"
#include "events/wheel/LuckyWheel.h"
#include "guilds/Guilds.h"
#include "guilds/GuildScreens.h"
#include "menu/settings/AccountDeletion.h"
#include "modes/arena/ArenaBattle.h"
#include "modes/arena/ArenaPopup.h"
#include "modes/guildboss/GuildBoss.h"
#include "modes/hub/AdventureFight.h"
#include "modes/leviathans/Leviathans.h"
#include "passes/BattlePass.h"
#include "persistence/records/Events.h"
#include "persistence/SaveCommands.h"
#include "planets/data/PlanetServices.h"
#include "power/artifacts/ArtifactScreens.h"
#include "power/chests/ChestViews.h"
#include "power/equipment/ItemPopups.h"
#include "power/equipment/MergeScreen.h"
#include "power/PerkTypes.h"
#include "power/ships/ShipOffer.h"
#include "power/ships/ShipUpgradePopup.h"
#include "power/upgrades/UpgradeViews.h"
#include "prompts/RateUs.h"
#include "shop/Merchant.h"
#include "social/boards/Boards.h"
#include "social/boards/Prizes.h"
#include "social/mailbox/MailboxPopups.h"
#include "social/profiles/ProfilePopup.h"
#include "store/offers/OfferCard.h"
#include "tutorial/FeatureUnlock.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/PopupService.h"
#include "ui/popups/PopupViews.h"
#include "ui/texts/Localization.h"

namespace {
/// It begins in its menu.
struct Game : TestGame {
    static EngineOptions Options(const std::string& language) {
        EngineOptions options;
        options.dataFolder = TestFolder("popups");
        options.language = language;
        options.extra["lessons"] = "done";
        return options;
    }
    Game(Vec2 size, const std::string& language) : TestGame(Options(language), size) {
        Until([this] { return engine->scenes.Find("Menu") != nullptr; });
        Frames(60);
    }
    void GoTo(const std::string& scene) {
        if (scene == "CampaignMode") Frames(90);  // the last popup may have led home
        if (engine->scenes.Active()->Name() == scene) return;
        Until([&, frame = 0]() mutable {
            LoadSceneParameters parameters;
            parameters.SceneName = scene;
            // a popup that was closed may lead elsewhere first
            if (frame++ % 120 == 0) Service<ILoadingScreenEvents>().Load(std::move(parameters));
            return engine->scenes.Active()->Name() == scene;
        });
        Frames(60);
    }
    ~Game() {
        engine.reset();
        Files::RemoveFolder(folder);
    }
};

/// On its first day.
template <class Event>
void Begin(Game& game, const char* id) {
    auto& ground = game.Service<LiveEventGround>();
    const int64_t now = ground.time.CurrentTimeSeconds();
    for (int planet = 0; planet < 6; planet++) game.Service<PlanetRepository>().SetMaxLevelReached(planet, 10);
    FeatureToggleConfig& on = ground.configs.FeatureToggles;
    on.DigEvent = on.LuckyDraw = on.LuckyWheel = on.BattlePass = true;
    ground.configs.schedules[id] = {{{7, 1, now - 9, now + 600'000}}};
    auto& event = game.Service<Event>();
    event.Dispose();
    event.Initialize();
}
void OpenVault(Game& game) { Begin<DigEventService>(game, "DigEvent"); }

/// What a popup must be told to open.
std::shared_ptr<PopupParameters> ParametersOf(PopupName name, Game& game) {
    const std::string text = Texts::Get("CLOUD_SAVE_DELETE_ACCOUNT_DESC");
    const std::string title = Texts::Get("SETTINGS_CHANGE_LANGUAGE_TITLE");
    switch (name) {
        case PopupName::AnalyticsConsent: {
            auto parameters = std::make_shared<AnalyticsConsentPopupParameters>();
            parameters->Accepted = [] {};
            return parameters;
        }
        case PopupName::BattlePass:
        case PopupName::BattlePassQuest: Begin<BattlePassService>(game, "BattlePass"); return nullptr;
        case PopupName::BattlePassPurchase:
        case PopupName::EquipmentCurrencyOffer:
        case PopupName::FestiveOffer:
        case PopupName::GrowthFundPurchase:
        case PopupName::HardPlanetResourcesOffer:
        case PopupName::LimitedSetOffers:
        case PopupName::OnePlusOneOffer:
        case PopupName::PiggyBankOffer:
        case PopupName::PlanetResourcesOffer:
        case PopupName::PopcornOffer:
        case PopupName::ShipCurrencyOffer:
        case PopupName::ShipUpgradeMilestoneOffer:
        case PopupName::SurvivalBonusOffer:
        case PopupName::SurvivalResourcesOffer:
        case PopupName::SurvivalRewardLanesPurchase:
        case PopupName::VoidBreakerBonusOffer:
        case PopupName::VoidBreakerResourcesOffer:
        case PopupName::VoidBreakerRewardLanePurchase: {
            auto offer = std::make_shared<OfferPopupParameters>();
            offer->TimeLeft = [] { return 86'400 * 6.5; };
            offer->Title = title, offer->Text = text;
            offer->Gathered = 1120, offer->Goal = 1500;
            offer->Packs = [] {
                return std::vector<OfferPack>{
                    {.Product = "RecommendedOffer06", .Discount = 200, .Note = Texts::Get("OFFER_LIMITEDSET_LEFT")},
                    {.Product = "RecommendedOffer04", .Discount = 1000},
                    {.Rewards = {{"Resource", "Gems", 50}}, .Face = BuyFace::Taken},
                    {.Product = "RecommendedOffer04", .Discount = 290}};
            };
            return offer;
        }
        case PopupName::EquipmentBundlesOfferPopup: {
            auto offer = std::make_shared<OfferPopupParameters>();
            offer->Title = title;
            offer->Packs = [] {
                OfferPack bundle{.Product = "RecommendedOffer06", .Discount = 200};
                for (const char* item : {"Railgun1_r3", "Attack1Hawk_r3", "Attack2Turbine_r3", "Defence1Plating_r3",
                                         "Defence2Dome_r3", "Health1Coolant_r3", "Health2Living_r3"})
                    bundle.Rewards.push_back({"Item", item, 1});
                return std::vector{bundle};
            };
            return offer;
        }
        case PopupName::ShipIapOffer: {
            auto offer = std::make_shared<ShipIapOfferParameters>();
            offer->ShipId = "Ship7";
            return offer;
        }
        case PopupName::NewVersionAvailable: {
            auto parameters = std::make_shared<NewVersionAvailablePopupParameters>();
            parameters->Version = "1.12.0";
            return parameters;
        }
        case PopupName::ConfirmationPopup: {
            auto parameters = std::make_shared<ConfirmationPopupView::Parameters>();
            parameters->Title = title, parameters->Message = text, parameters->ShowSprite = true;
            parameters->OnNo = [&game] { game.Service<PopupService>().Hide(PopupName::ConfirmationPopup); };
            return parameters;
        }
        case PopupName::GenericInformation: {
            auto parameters = std::make_shared<InformationPopupView::Parameters>();
            parameters->Title = title, parameters->Message = text;
            return parameters;
        }
        case PopupName::MigrationNotification: {
            game.Service<IMigrationNotificationRepository>().SetMigrationPopup(
                MigrationNotificationService::MigrationId, MigrationNotificationStatus::Scheduled);
            return std::make_shared<MigrationNotificationPopupParameters>();
        }
        case PopupName::RewardClaim: {
            auto parameters = std::make_shared<RewardClaimPopupParameters>(game.Service<RewardGiverService>().GiveAll(
                {{"Resource", "Gems", 1e6}, {"Resource", "Resource7", 12}, {"Item", "Missile1_r4", 7}}));
            parameters->PreviewRewards = {{"shared_premium", {"Resource", "Gems", 500}},
                                          {"shared_premium_plus", {"Ship", "Ship3", 1}}};
            parameters->OnPurchasePossibleClicked = [] {};
            parameters->OnPurchaseText = "$ 4.99";
            return parameters;
        }
        case PopupName::Chests: {
            auto parameters = std::make_shared<ChestPopupViewParameters>();
            parameters->Chests.push_back(game.Service<IChestGeneratorService>().GetChestReward("EquipmentChest3", 10));
            return parameters;
        }
        case PopupName::ChestEquipmentInfo:
            return std::make_shared<ChestEquipmentInfoParameters>("EquipmentChest3", "CHEST_EQUIPMENTCHEST3");
        case PopupName::RewardsChances: {
            auto parameters = std::make_shared<RewardsChancesPopupView::Parameters>();
            for (const char* item : {"Missile1_r4.3", "Defence1Plating_r1", "Health2Living_r5"})
                parameters->RewardChances.push_back({{"Item", item, 1}, 8.3});
            for (int i = 0; i < 9; i++) parameters->RewardChances.push_back({{"Resource", "ShipCardUncommon", 5}, 8.3});
            return parameters;
        }
        case PopupName::EquipmentItem: {  // with a bonus, and a level to buy
            auto& equipment = game.Service<EquipmentService>();
            const ItemRef item = equipment.CreateItemInstance("Attack1Hawk_r3.1");
            equipment.AddItem(item);
            equipment.EquipItem(item, 0);
            return std::make_shared<EquipmentItemPopupParameters>(item, std::make_shared<Subject<ItemRef>>(), true,
                                                                  true);
        }
        case PopupName::EquipmentMerge:
        case PopupName::MergeRecipes: return std::make_shared<EquipmentMergePopupViewParameters>(true);
        case PopupName::MailboxMessage: {
            game.Service<LocalMailboxService>().WriteRewardsLeft(
                "vault", Texts::Get("SETTINGS_CHANGE_LANGUAGE_TITLE"),
                {{"Resource", "Gems", 1e6}, {"Item", "Missile1_r4", 7}, {"Ship", "Ship3", 1}});
            return std::make_shared<MailboxReaderParameters>(*game.Service<LocalMailboxService>().GetMessage("vault"));
        }
        case PopupName::MergeSuccess: {
            auto& equipment = game.Service<EquipmentService>();
            const auto make = [&](const char* id) {
                return std::make_shared<MergeIngredient>(equipment.CreateItemInstance(id));
            };
            ItemRecipe recipe;
            recipe.AddBaseIngredient(make("Missile1_r3.2"));
            recipe.AddRecipeData(*game.Service<EquipmentMergeService>().GetItemRecipe("Missile1_r3.2"));
            recipe.AddRequiredIngredient(make("Laser1_r3"));
            recipe.AddRequiredIngredient(make("Missile1_r3"));
            recipe.AddResultItem(make("Missile1_r4"));
            return std::make_shared<MergeAnimationPopupParameters>(recipe, [] {});
        }
        case PopupName::ArtifactStats:
            return std::make_shared<ArtifactStatsPopupParameters>(
                game.Service<IArtifactService>().GetArtifact("Artifact3"), true);
        case PopupName::BuiltInWeapon:
            return std::make_shared<BuiltInWeaponPopupParameters>("KestrelGatling", ItemType::Weapon, 4);
        case PopupName::BuiltInItem:
            return std::make_shared<BuiltInItemPopupParameters>(
                "GoshawkCharm", OrderedMap<StatType, double>{{StatType::ShipMovementSpeedIce, 12}});
        case PopupName::LevelDownEquipment:
            return std::make_shared<LevelDownEquipmentPopupParameters>(
                game.Service<EquipmentService>().CreateItemInstance("Missile1_r4.3"));
        case PopupName::ProfileItemDetails: {
            const auto item = game.Service<EquipmentService>().CreateItemInstance("Attack1Hawk_r5");
            const ItemLevelData& stats = *game.Service<ItemStatService>().GetProfileStats(item->Id, 40);
            return std::make_shared<ProfileItemPopupParameters>(item, stats, 1e6, 40);
        }
        case PopupName::RestoreCampaignRunProgress:
        case PopupName::RestoreVoidBreakerRunProgress: {
            CampaignRunProgressData run;
            run.Level = 6, run.HealthPercent = 0.65;
            for (int i = 0; i < 9; i++) run.Perks.push_back(int(PerkType::CriticalDamage) + i);
            game.Service<IPlanetModeService>().GetPlanetRepository().StartCampaignRun(run);
            return nullptr;
        }
        case PopupName::RestoreSurvivalRunProgress: {
            SurvivalRunSave run{.IsInProgress = true, .Wave = 119, .HealthPercent = 0.65, .Perks = {{}}};
            for (int i = 0; i < 9; i++) run.Perks->push_back(int(PerkType::CriticalDamage) + i);
            game.Service<SurvivalModeRepository>().SaveRun(run);
            return nullptr;
        }
        case PopupName::ShipReward: {
            auto parameters = std::make_shared<ShipRewardPopupParameters>();
            parameters->ShipId = "Ship16";
            return parameters;
        }
        case PopupName::ArenaFightChangeLeaguePopup: return std::make_shared<ArenaFightChangeLeagueParameters>(3, 2);
        case PopupName::PilotFight:
        case PopupName::AlienFight:
        case PopupName::GroupPveFight:  // the last levels are the fullest
            game.Service<AdventureFights>().Find(name)->Win(48);
            return nullptr;
        case PopupName::PilotFightWin:
        case PopupName::AlienFightWin:
        case PopupName::GroupPveFightWin:
            return std::make_shared<AdventureFightWinParameters>(
                game.Service<AdventureFights>().Find(PopupName::PilotFight)->Win(9));
        case PopupName::ArenaFightWin:
            return std::make_shared<ArenaFightResultParameters>(ArenaSubmitScoreResponse{99988, 15, 100012, -8});
        case PopupName::ArenaFightLose: return std::make_shared<ArenaFightResultParameters>(std::nullopt);
        case PopupName::BossFightWin:
        case PopupName::BossFightLose: {  // three marks at once are the fullest
            auto& leviathans = game.Service<BossFightMenuService>();
            Boss boss(leviathans.GetBoss(), {});
            boss.MainPart.TakeDamage(boss.MaxHealth() * (name == PopupName::BossFightWin ? 1 : 0.9));
            return leviathans.End(boss);
        }
        case PopupName::GuildsBossFightResult: {
            auto fight = std::make_shared<GuildsBossFightResult>();
            fight->DamagePerSession = 1.234e9, fight->DamageDaily = 1.2345e9;
            return fight;
        }
        case PopupName::ProfileGuildLeaderActions:
        case PopupName::Profile: {  // his own, with all that he can change
            auto pilot = std::make_shared<ProfilePopupParameters>();
            pilot->Name = "MMMMMMMMMMMMMMMMMM", pilot->GuildName = "WWWWWWWWWWWWWWWWWW";
            pilot->PowerLevel = 1.23e9, pilot->UniqueCoresDestroyed = 150;
            pilot->Ship = game.Service<ShipStatService>().GetShipData("Ship15");
            pilot->Artifacts = game.Service<IArtifactService>().GetArtifacts();
            pilot->HasGuilds = pilot->Authority = true;
            return pilot;
        }
        case PopupName::DigEventLeaderboardPopup:
        case PopupName::GuildsBossGlobalLeaderboardPopup:
        case PopupName::GuildsBossUserLeaderboardPopup:
        case PopupName::GuildUpgradeTreeLeaderboard:
        case PopupName::SurvivalLeaderboardPopup:
        case PopupName::VoidBreakerLeaderboardPopup: {
            auto& boards = game.Service<Leaderboards>();
            BoardKind board = BoardKind::Of(boards.Get(LeaderboardId::VoidBreaker));
            board.Player = game.Service<BoardService>().GetPlayerEntry(3);
            board.Event = {"", 0, &boards.leagueResults, PopupName::VoidBreakerLeaderboardRewardsPopup};
            return std::make_shared<BoardPopupParameters>(name, Texts::Get("BOARDS_RANKING"), std::move(board));
        }
        case PopupName::ArenaFightLeaderboardRewardsPopup:
            return std::make_shared<BoardPrizesParameters>(name, LeaderboardInfo{LeaderboardId::Arena, 41});
        case PopupName::DigEventLeaderboardRewardsPopup:
            return std::make_shared<BoardPrizesParameters>(name, LeaderboardInfo{LeaderboardId::DigEvent, 42});
        case PopupName::GuildsBossLeaderboardRewardsPopup:
            return std::make_shared<BoardPrizesParameters>(name, LeaderboardInfo{LeaderboardId::GuildsBoss, 1});
        case PopupName::SurvivalLeaderboardRewardsPopup:
            return std::make_shared<BoardPrizesParameters>(name, LeaderboardInfo{LeaderboardId::Survival, 3});
        case PopupName::VoidBreakerLeaderboardRewardsPopup:
            return std::make_shared<BoardPrizesParameters>(name, LeaderboardInfo{LeaderboardId::VoidBreaker, 1});
        case PopupName::DigEventOffersPopup:
            OpenVault(game);
            return std::make_shared<OfferPopupParameters>(
                GetDigOffers(game.Service<DigEventService>(), game.Service<DigOffersService>()));
        case PopupName::DigEventPopup:
        case PopupName::DigEventEntry:
        case PopupName::DigEventMilestonesPopup:
        case PopupName::DigEventQuestPopup:
        case PopupName::DigEventEnergyPurchasePopup: OpenVault(game); return nullptr;
        case PopupName::MerchantOffer:
            for (int planet = 0; planet < 6; planet++) game.Service<PlanetRepository>().SetMaxLevelReached(planet, 10);
            game.Service<MerchantOffersService>().Dispose();
            game.Service<MerchantOffersService>().Initialize();
            return nullptr;
        case PopupName::LuckyDraw: Begin<LuckyDrawService>(game, "LuckyDraw"); return nullptr;
        case PopupName::LuckyWheel: Begin<LuckyWheelService>(game, "LuckyWheel"); return nullptr;
        case PopupName::UnlockFeature:
            return std::make_shared<UnlockFeaturePopupParameters>(TutorialType::ArtifactsFeatureUnlock);
        case PopupName::ExpeditionChooseShips:
            return std::make_shared<ExpeditionChooseShipsParameters>(
                game.Service<ExpeditionDispatchService>().GetCurrentExpeditions().at(0).Id);
        case PopupName::GameOver: return std::make_shared<GameFinishPopupParameters>(false);
        case PopupName::GuildsUpgrade: return std::make_shared<GuildUpgradeParameters>("Guild_BossFight_Damage_1");
        case PopupName::GuildChooseAvatar: return std::make_shared<GuildChooseAvatarParameters>([](const auto&) {});
        case PopupName::GuildInfo:
        case PopupName::GuildLobby: {
            auto& guilds = game.Service<GuildsService>();
            const auto joining = guilds.JoinGuild("G1");
            game.Until([&] { return !joining.IsRunning(); });
            return std::make_shared<GuildInfoParameters>(guilds.GetUserGuild()->Profile);
        }
        default: return nullptr;
    }
}

void OpenTimer(Game& game, const std::string& timer) {
    auto& timers = game.Service<ITimerService>();
    if (!timers.IsActive(timer)) timers.CreateTimer(timer).Wait(86'400'000 * 6);
}

/// As in the middle of their weeks; nothing asks by itself.
void OpenWeeks(Game& game) {
    game.Service<ICommandApplier>().Change<VoidBreakerSave>([](auto& save) {
        save.MaxLevel = 49;
        save.CurrentEventId = 1;
        save.RotationId = 1;
        save.OffersBought = {"VoidBreakerOfferS", "VoidBreakerOfferM", "VoidBreakerOfferL"};
        for (int week = 1; week < 6; week++) save.Medals[week] = {week - 2, 2026, week, 59, 1e8};
    });
    game.Service<ICommandApplier>().Change<SurvivalModeSave>([](auto& save) {
        save.HighestWave = 10;  // its first waves harm nobody while a window is looked at
        save.CurrentEventId = save.RotationId = 1;
        save.OffersBought = {"VaroZoderOfferS", "VaroZoderOfferM", "VaroZoderOfferL"};
    });
    for (const std::string timer : {"ScheduleEvent.VoidBreaker", "ScheduleEvent.Survival"}) OpenTimer(game, timer);
}

Rect OnScreen(const Element& element, const Rect& own) {
    const Transform to = element.ToScreen();
    const Vec2 a = to * Vec2{own.x, own.y}, b = to * Vec2{own.Right(), own.Bottom()};
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}
bool IsInside(const Component& part, const Component& whole) {
    for (const Object* at = &part.Owner(); at; at = at->Parent())
        if (at == &whole.Owner()) return true;
    return false;
}
bool IsKey(std::string_view text) {
    return text.size() > 4 && text.find('_') != std::string_view::npos &&
           std::all_of(text.begin(), text.end(), [](char c) { return c == '_' || isupper(c) || isdigit(c); });
}

/// Texts that are missing or do not fit, parts that lie on one another, and what a finger cannot reach.
void Look(Game& game, Popup& popup, const std::string& where) {
    const Vec2 screen = game.engine->ui.ScreenSize();
    struct Part {
        const Element* element;
        std::string name;
        Rect place;
    };
    std::vector<Part> parts;
    const auto add = [&](const Element& element, std::string name, const Rect& own) {
        const Rect place = OnScreen(element, own);
        EXPECT_TRUE(place.x >= -1 && place.y >= -1 && place.Right() <= screen.x + 1 && place.Bottom() <= screen.y + 1)
            << where << ": " << name << " lies outside the screen";
        parts.push_back({&element, std::move(name), place.Grown(-0.003f * screen.x)});
    };
    for (Label* label : popup.Owner().GetAll<Label>()) {
        if (!label->IsActive() || label->Shown().find_first_not_of(' ') == std::string::npos) continue;
        const std::string name = label->Name() + " \"" + label->Shown() + "\"";
        EXPECT_EQ(label->WhatIsWrong(), "") << where << ": " << name;
        EXPECT_FALSE(IsKey(label->Shown())) << where << ": " << name << " is no text";
        if (label->Owner().GetInParents<ScrollView>()) continue;
        Rect letters = label->Written();  // the room above and below a line may be shared
        letters = {letters.x, letters.y + label->size * 0.25f, letters.w, letters.h - label->size * 0.5f};
        add(*label, name, letters);
    }
    for (Element* element : popup.Owner().GetAll<Element>()) {
        if (!element->IsActive() || !element->TakesTouch() || element->Name() == "outside") continue;
        if (dynamic_cast<Label*>(element) || element->Owner().GetInParents<ScrollView>()) continue;
        add(*element, element->Name(), element->LocalRect());
        if (element->WhyRefused().empty()) EXPECT_EQ(game.engine->ui.WhyNotTappable(*element), "") << where;
    }
    for (size_t i = 0; i < parts.size(); i++)
        for (size_t j = 0; j < i; j++) {
            const Part &a = parts[i], &b = parts[j];
            if (IsInside(*a.element, *b.element) || IsInside(*b.element, *a.element)) continue;
            const bool isApart = a.place.Right() <= b.place.x || b.place.Right() <= a.place.x ||
                                 a.place.Bottom() <= b.place.y || b.place.Bottom() <= a.place.y;
            EXPECT_TRUE(isApart) << where << ": " << a.name << " lies on " << b.name;
        }
}

/// As a player would: by its cross, or by the button that refuses, else by whatever ends it.
void Close(Game& game, Popup& popup, const std::string& where) {
    Ref<Popup> open = popup;
    for (const char* way :
         {"close", "back", "later", "decline", "no", "noRate", "dontLeaveFeedback", "skipButton", "cancelButton",
          "continueButton", "ok", "accept", "claim", "next", "upgradeShip", "mainMenu", "exit"}) {
        if (!open || open->IsDestroyed) break;
        Object* button = open->Owner().Find(way);
        if (!button || !button->IsActive() || !button->Get<Button>()) continue;
        game.engine->ui.Tap(*button->Get<Button>());
        game.Frames(20);
    }
    if (open && !open->IsDestroyed) game.Frames(90);  // some have a way to go
    EXPECT_TRUE(!open || open->IsDestroyed) << where << " cannot be closed";
}
}  // namespace

TEST(Popups, EachFitsEveryScreenInEveryLanguage) {
    for (const Vec2 size : {Vec2{720, 1280}, Vec2{1080, 2400}, Vec2{1536, 2048}})
        for (const Locale& locale : VendrelLocalization::AvailableLocales()) {
            Game game(size, locale.SystemName);
            auto& popups = game.Service<PopupService>();
            const auto look = [&](Popup& popup) {
                const std::string where =
                    Format("{0} in {1} on {2} by {3}", {popup.Name(), locale.Code, size.x, size.y});
                game.Frames(75);
                Look(game, popup, where);
                for (TabBar* tabs : popup.Owner().GetAll<TabBar>())
                    for (int tab = 1; tabs->IsActive() && tab < tabs->Count(); tab++) {
                        tabs->Select(tab);
                        game.Frames(40);
                        Look(game, popup, where + ", tab " + ToText(tab));
                    }
                if (popup.GetPopupName() == PopupName::Title) return;
                // a page leaves the rest of the menu in reach; and an old version must not go on
                const bool isPage = !popup.Get<Element>()->blocksTouch;
                const bool isOld = popup.GetPopupName() == PopupName::NewVersionAvailable ||
                                   popup.GetPopupName() == PopupName::ForceUpdateWarning;
                if (!isPage && !isOld) Close(game, popup, where);
                while (popups.Top() && popups.Top()->GetPopupName() != PopupName::Title) popups.Hide(*popups.Top());
                game.Frames(20);
            };
            look(*popups.Top());
            game.engine->scenes.Active()->Root().Find("settings")->Get<Button>()->clicked.Raise();
            look(*popups.Top());
            popups.Show<DeleteAccountConfirmationPresenter, InputFieldPopupView>();
            look(*popups.Top());
            const UpgradesPopupPresenter::Parameters upgrade(
                game.Service<UpgradesService>().GetUpgrade("CritDamage_1"));
            popups.Show<UpgradesPopupPresenter, UpgradePopupView>(&upgrade);
            look(*popups.Top());
            const ShipUpgradePopupView::Parameters ship("Ship15");
            popups.Show<ShipUpgradePopupPresenter, ShipUpgradePopupView>(&ship);
            look(*popups.Top());
            game.GoTo("CampaignMode");
            popups.Show<RevivePopupPresenter, RevivePopupView>();
            look(*popups.Top());
            // every table is named after its scene; what all share is looked at in the menu
            for (const std::string& table : Files::List(Assets::Path("config"), ".json")) {
                if (!table.starts_with("PopupViews_")) continue;
                const std::string scene = table.substr(11, table.size() - 16);
                if (scene == "VoidBreakerMode") continue;  // it shows what the campaign shows
                const auto views = FromJson<PopupViewsConfiguration>(Assets::Read("config/" + table));
                for (const auto& [name, view] : views.PopupViews) {
                    if (name == PopupName::Title) continue;
                    if (NameOf(name).starts_with("VoidBreaker") || NameOf(name).starts_with("Survival"))
                        OpenWeeks(game);
                    game.GoTo(scene == "Shared" ? "Menu" : scene == "VoidBreaker" ? "VoidBreakerMenu" : scene);
                    const auto parameters = ParametersOf(name, game);
                    look(popups.Show(name, parameters.get()));
                }
            }
        }
}
