#include <gtest/gtest.h>

#include "compose/TestGame.h"
#include "economy/rewards/ClaimPopup.h"
#include "economy/upgrades/UpgradeViews.h"
#include "engine/core/Files.h"
#include "engine/Engine.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Scroll.h"
#include "persistence/cloud/CloudSave.h"
#include "tutorial/state/Tutorials.h"
#include "ui/popups/PopupService.h"
#include "ui/reports/Analytics.h"
#include "ui/reports/RateUs.h"
#include "ui/settings/AccountDeletion.h"
#include "ui/settings/SettingsPopups.h"
#include "ui/texts/Localization.h"

namespace {
/// In its menu.
struct Game : TestGame {
    static EngineOptions Options(const std::string& language) {
        EngineOptions options;
        options.dataFolder = TestFolder("popups");
        options.language = language;
        return options;
    }
    Game(Vec2 size, const std::string& language) : TestGame(Options(language), size) {
        Service<ITutorialRepository>().SetTutorialStepComplete(TutorialType::StartTutorial, 2);
        Until([this] { return engine->scenes.Find("Menu") != nullptr; });
        Frames(60);
    }
    ~Game() {
        engine.reset();
        Files::RemoveFolder(folder);
    }
};

/// What a popup must be told to open.
std::shared_ptr<PopupParameters> ParametersOf(PopupName name, Game& game) {
    const std::string text = VendrelLocalization::Get("CLOUD_SAVE_DELETE_ACCOUNT_DESC");
    const std::string title = VendrelLocalization::Get("SETTINGS_CHANGE_LANGUAGE_TITLE");
    switch (name) {
        case PopupName::AnalyticsConsent: return std::make_shared<AnalyticsConsentPopupParameters>();
        case PopupName::NewVersionAvailable: {
            auto parameters = std::make_shared<NewVersionAvailablePopupParameters>();
            parameters->Version = "1.12.0";
            return parameters;
        }
        case PopupName::ConfirmationPopup: {
            auto parameters = std::make_shared<ConfirmationPopupView::Parameters>();
            parameters->Title = title, parameters->Message = text;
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
        case PopupName::RewardsChances: {
            auto parameters = std::make_shared<RewardsChancesPopupView::Parameters>();
            for (int i = 0; i < 12; i++)
                parameters->RewardChances.push_back({{"Resource", "ShipCardUncommon", 5}, 8.3});
            return parameters;
        }
        default: return nullptr;
    }
}

/// Texts that do not fit or are missing, and what a finger cannot reach.
void Look(Game& game, Popup& popup, const std::string& where) {
    const Vec2 screen = game.engine->ui.ScreenSize();
    for (Label* label : popup.Owner().GetAll<Label>()) {
        if (!label->IsActive()) continue;
        EXPECT_EQ(label->WhatIsWrong(), "") << where << ": " << label->Name() << " \"" << label->Shown() << "\"";
    }
    for (Button* button : popup.Owner().GetAll<Button>()) {
        if (!button->IsActive() || button->Owner().GetInParents<ScrollView>()) continue;
        const Rect place = button->ScreenRect();
        EXPECT_TRUE(place.x >= -1 && place.y >= -1 && place.Right() <= screen.x + 1 && place.Bottom() <= screen.y + 1)
            << where << ": " << button->Name() << " lies outside the screen";
        if (button->IsInteractable()) EXPECT_EQ(game.engine->ui.WhyNotTappable(*button), "") << where;
    }
}
}  // namespace

TEST(Popups, EachFitsEveryScreenInEveryLanguage) {
    for (const Vec2 size : {Vec2{720, 1280}, Vec2{1080, 2400}, Vec2{1536, 2048}})
        for (const Locale& locale : VendrelLocalization::AvailableLocales()) {
            Game game(size, locale.SystemName);
            auto& popups = game.Service<PopupService>();
            const auto look = [&](Popup& popup, const std::string& name) {
                game.Frames(75);
                Look(game, popup, Format("{0} in {1} on {2} by {3}", {name, locale.Code, size.x, size.y}));
                popups.Hide(popup);
                game.Frames(20);
            };
            for (const char* table : {"PopupViews_Shared", "PopupViews_Menu"}) {
                const auto views =
                    FromJson<PopupViewsConfiguration>(Assets::Read(std::string("config/") + table + ".json"));
                for (const auto& [name, view] : views.PopupViews) {
                    if (name == PopupName::Title || name == PopupName::GameSettings ||
                        name == PopupName::InputFieldPopup)
                        continue;
                    const auto parameters = ParametersOf(name, game);
                    look(popups.Show(name, parameters.get()), std::string(NameOf(name)));
                }
            }
            popups.Show<GameSettingsPopupPresenter, GameSettingsPopupView>();
            look(*popups.Top(), "GameSettings");
            popups.Show<DeleteAccountConfirmationPresenter, InputFieldPopupView>();
            look(*popups.Top(), "InputField");
            const UpgradesPopupPresenter::Parameters upgrade(
                game.Service<UpgradesService>().GetUpgrade("CritDamage_1"));
            popups.Show<UpgradesPopupPresenter, UpgradePopupView>(&upgrade);
            look(*popups.Top(), "Upgrade");
            look(*popups.Top(), "Title");
        }
}
