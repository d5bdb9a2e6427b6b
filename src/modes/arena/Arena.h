#pragma once
#include "backend/arena/ArenaEndpoint.h"
#include "backend/profiles/PlayerProfile.h"
#include "economy/conditions/FeatureUnlock.h"
#include "modes/arena/Rivals.h"
#include "modes/battle/BattleMode.h"
#include "modes/hub/Adventure.h"
#include "modes/hub/DailyTickets.h"

class AnalyticsEventsSender;
class IapPendingRewardService;
class PowerSourceBreakdownService;
class ItemCatalogue;
class PlayerProfileEndpoint;
class PlayerWalletEvents;
class PlayerWalletService;
class Preferences;
class ShipStatService;

/// How the arena is balanced: its battles, and what its tickets cost.
struct ArenaFightBaseConfig : BattleSettings {
    int FreeTicketsPerDay = 2, TicketsByWatchAd = 1, MaxAdTicketsPerDay = 2, TicketsByGems = 1, GemsCost = 50,
        MaxGemsTicketsPerDay = 5;
    double InBetweenCombatsDelay = 1;
    FIELDS_WITH(BattleSettings, FreeTicketsPerDay, TicketsByWatchAd, MaxAdTicketsPerDay, TicketsByGems, GemsCost,
                MaxGemsTicketsPerDay, InBetweenCombatsDelay)
};

/// Tickets and more for real money, so often a day.
struct ArenaFightOfferData {
    std::string offer_id;
    std::vector<RewardData> rewards;
    int limit = 0;
    FIELDS(offer_id, rewards, limit)
};

/// This game knows all that the rival flies. A newer one may have other ships.
bool CanFight(const PvpProfile& rival, const ShipStatService& ships, const ItemCatalogue& items);

/// One match against one rival: whoever wins two of three rounds has won it. The rounds are counted outside of the save,
/// so a match that breaks off is over, and its ticket is spent.
class ArenaMatch {
public:
    ArenaMatch(ICommandApplier& save, Preferences& preferences, PlayerWalletEvents& wallet, DailyTicketService& tickets,
               ArenaEndpoint& server, AnalyticsEventsSender& analytics, PowerSourceBreakdownService& power)
        : _save(save),
          _preferences(preferences),
          _wallet(wallet),
          _tickets(tickets),
          _server(server),
          _analytics(analytics),
          _power(power) {}
    /// 0:0 against this rival. Nothing is spent yet.
    void Choose(const PvpProfile& rival, int groupIndex, int eventId);
    PvpProfile GetOpponentProfile() const;

    int GetWins() const;
    int GetLosses() const;
    bool IsOver() const { return std::max(GetWins(), GetLosses()) > 1; }
    /// Before each round; the first one takes the ticket.
    void BeginRound();
    void EndRound(bool isWon);
    /// What the match has moved. Nothing if the server could not be told: a won match then gives its ticket back.
    Task<std::optional<ArenaSubmitScoreResponse>> Report();

private:
    ICommandApplier& _save;
    Preferences& _preferences;
    PlayerWalletEvents& _wallet;
    DailyTicketService& _tickets;
    ArenaEndpoint& _server;
    AnalyticsEventsSender& _analytics;
    PowerSourceBreakdownService& _power;
};

/// The way into the arena: its tickets, what they cost, and its week.
class ArenaFightMenuService : public IAdventure {
public:
    ArenaFightMenuService(ICommandApplier& save, FeatureUnlockService& unlocks, DailyTicketService& tickets,
                          PlayerWalletService& wallet, PlayerWalletEvents& events, IapPendingRewardService& sale,
                          ArenaEndpoint& server, ConnectionService& connection, GameSceneHelper& scenes,
                          AnalyticsEventsSender& analytics);
    void Initialize();

    PopupName GetMenu() const override { return PopupName::ArenaFight; }
    std::string_view GetScene() const override { return SceneNames::ArenaFightMode; }
    HudKey GetTab() const override { return HudKey::Home; }
    bool IsUnlocked() const override;
    std::string GetUnlockConfigDescription() const override;
    std::string GetRefusal() const override;
    std::string GetProgressText() const override;
    double GetSecondsLeft() const override;
    bool HasNews() const override;
    const Stream<>* Changes() const override { return &OnWeekChanged; }

    const ArenaFightBaseConfig& Config() const { return _config; }
    int GetGemsTicketsLeft() const;
    /// False if there are too few gems, or none left for today.
    bool BuyTicketWithGems();
    const std::vector<ArenaFightOfferData>& GetOffers() const { return _offers; }
    int GetUses(const ArenaFightOfferData& offer) const;

    /// Null until the server has told it, and after its end.
    const ArenaInfo* GetWeek() const;
    /// Matches move him, and others. Asks nothing of the server if the board was read just now.
    void RefreshPlace() { _tasks.Run(AskForPlace()); }
    /// The week or the player's place in it.
    Subject<> OnWeekChanged;

private:
    void Open();
    Task<> FollowWeek();
    Task<> AskForPlace();
    ICommandApplier& _save;
    FeatureUnlockService& _unlocks;
    DailyTicketService& _tickets;
    PlayerWalletService& _wallet;
    PlayerWalletEvents& _events;
    IapPendingRewardService& _sale;
    ArenaEndpoint& _server;
    ConnectionService& _connection;
    GameSceneHelper& _scenes;
    AnalyticsEventsSender& _analytics;
    ArenaFightBaseConfig _config;
    BaseUnlockConfig _unlock;
    std::vector<ArenaFightOfferData> _offers;
    std::optional<ArenaInfo> _week;
    int _place = 0;
    Subscription _begun;
    Task<> _following;
    Tasks _tasks;
};
