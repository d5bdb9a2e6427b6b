#pragma once
#include "engine/core/Stream.h"

/// So much of something with this id.
struct CountedEvent {
    std::string Id;
    double Amount = 0;
};

/// What quests count. Features raise these; nothing is kept, so what nobody hears is lost.
class QuestCountersEvents {
public:
    Subject<int> OnCoreDestroyed;
    Subject<CountedEvent> OnChestOpened;
    Subject<std::string> OnUpgradeTalent;
    Subject<> OnRevive, OnRunStarted;
    Subject<std::string> OnItemUpgraded, OnItemMerged, OnAdWatched, OnIapPurchased;
    Subject<std::string> OnQuestCompleted, OnDailyQuestCompleted;
    Subject<double> OnHpRestored, OnStonesDestroyed;
    Subject<CountedEvent> OnCurrencyUsed;
    /// With the name of a task kind: "SpendPilotFightTickets".
    Subject<std::string> OnAdventureWon;
};
