#pragma once
#include "economy/wallet/CurrencyTypes.h"
#include "engine/core/Stream.h"
#include "engine/ui/Controls.h"

class AdventuresRewardService;
class DailyTicketService;
class PlayerWalletEvents;
class PopupService;
class RewardCardView;
class RewardViewService;
class Templates;
class VisualEffectsEvents;
struct RewardData;

/// What a level pays. Behind the plain cards stand those that monthly cards add, the locked ones last.
class AdventureRewardsContainer : public Component {
public:
    float side = 198;
    FIELDS(side)
    NEEDS(_views, _bonus, _popups, _templates, _services)
    void Init(const std::vector<RewardData>& rewards, bool hasBonuses);
    /// Ticks for a level that is won.
    void SetAsClaimed();

private:
    RewardCardView& Add(std::string_view view, const RewardData& reward);
    RewardViewService* _views = nullptr;
    AdventuresRewardService* _bonus = nullptr;
    PopupService* _popups = nullptr;
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<RewardCardView*> _cards;
};

/// Where a ticket can be spent: a button for that, else a film for one, else the time until there are more.
class AdventureSweepTicketsView : public Component {
public:
    ResourceType ticket{};
    Button *spend = nullptr, *film = nullptr;
    Element* waits = nullptr;
    Label *spendText = nullptr, *filmsLeft = nullptr, *time = nullptr;
    FIELDS(ticket, spend, film, waits, spendText, filmsLeft, time)
    NEEDS(_tickets, _wallet, _effects)
    void OnCreated() override;
    void OnUpdate() override;
    /// Nothing of it is there unless it is offered. Where nothing else is, it takes all the room.
    void Offer(bool isOffered, const char* spendKey, bool isWide);

private:
    void Redraw();
    DailyTicketService* _tickets = nullptr;
    PlayerWalletEvents* _wallet = nullptr;
    VisualEffectsEvents* _effects = nullptr;
    Subscriptions _subscriptions;
};
