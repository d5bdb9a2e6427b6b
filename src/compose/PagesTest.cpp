#include <gtest/gtest.h>

#include <set>

#include "compose/TestGame.h"
#include "economy/rewards/Rewards.h"
#include "economy/wallet/CurrencyTypes.h"
#include "engine/services/Store.h"
#include "engine/ui/Cards.h"
#include "engine/ui/Controls.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

namespace {
/// All texts, pictures and item cards on the page, except countdowns.
std::multiset<std::string> Read(const Popup& page) {
    std::multiset<std::string> all;
    for (const Element* element : page.Owner().GetAll<Element>()) {
        if (!element->IsActive()) continue;
        if (const auto* card = dynamic_cast<const ItemCard*>(element))
            all.insert(Format("card {0} x{1}, {2}, {3}, {4}",
                              {card->picture, card->amount, card->level, NameOf(card->state), NameOf(card->gain)}));
        else if (const auto* label = dynamic_cast<const Label*>(element); label && !label->Shown().ends_with('m'))
            all.insert(label->Shown());
        else if (const auto* image = dynamic_cast<const Image*>(element))
            all.insert(image->picture);
    }
    return all;
}
}  // namespace

/// Rewards and late payments arrive while a page is open, for example by a gift code or through the buttons beside the
/// coins. The page must then show the same as after it is closed and opened again.
TEST(Pages, OpenPagesShowWhatThePlayerReceives) {
    EngineOptions options = MenuOptions("pages");
    options.extra["save"] = "tools/saves/User2MidAds.json";
    TestGame game(options);
    game.UntilMenu();
    game.Until([&] { return game.Service<ITimeProvider>().IsServerTimeKnown(); });
    game.Frames(120);
    auto& popups = game.Service<PopupService>();
    const auto closeTo = [&](const Popup* page) {
        while (popups.Top() != page && popups.Top()->GetPopupName() != PopupName::Title) popups.Hide(*popups.Top());
    };
    const auto buy = [&](const char* product) {
        return [&game, product] { game.engine->project->Get<IStoreClient>().handedOver.Raise({product, product, ""}); };
    };
    const auto spendAll = [&] {
        for (const auto& [id, amount] : game.Service<PlayerWalletRepository>().GetAllCurrencyAmounts())
            game.Service<PlayerWalletService>().ResetCurrency({id});
    };
    const auto earn = [&] {
        for (const ResourceType type : ValuesOf<ResourceType>()) game.Give(std::string(NameOf(type)), 1e9);
        game.Give("Coins", 1e12);
    };
    const auto openChests = [&] {
        game.Service<RewardGiverService>().GiveAll({{RewardType::Chest, "EquipmentChest2", 3}});
    };
    using enum PopupName;
    constexpr int Ships = 2;
    const struct {
        const char* what;
        PopupName page;
        int tab;
        std::function<void()> receive;
    } cases[]{
        {"gear when money arrives", Equipment, 0, earn},
        {"gear when money is spent", Equipment, 0, spendAll},
        {"ships when money arrives", Equipment, Ships, earn},
        {"ships when money is spent", Equipment, Ships, spendAll},
        {"shop when chests are opened elsewhere", Shop, 0, openChests},
        {"fight when a card with bonuses is bought", PilotFight, 0, buy("MonthlyPassS_IAP")},
        {"shop when ads are removed", Shop, 0, buy("NoAds")},
    };
    for (const auto& [what, name, tab, receive] : cases) {
        const auto open = [&, name = name, tab = tab] {
            closeTo(nullptr);
            Popup& page = popups.Show(name);
            if (tab) page.Owner().GetAll<TabBar>()[0]->Select(tab);
            game.Frames(60);
            return &page;
        };
        const Popup* page = open();
        const auto before = Read(*page);
        receive();
        game.Frames(90);
        closeTo(page);
        const auto after = Read(*page);
        EXPECT_NE(after, before) << what;
        EXPECT_EQ(after, Read(*open())) << what;
    }
}
