#pragma once
#include "app/shell/AppState.h"
#include "engine/core/Task.h"
#include "engine/services/RewardedAds.h"

class AnalyticsService;
class ICommandApplier;
class QuestCountersEvents;
class IapPendingRewardService;
class UsageLimitService;

/// What the game hears of films, always while it has the player's attention.
struct AdsEvents {
    ReplaySubject<bool> OnAdsSDKInitializeSuccess, OnAdsSDKInitializeFailed;
    Subject<AdEvent> OnRewardedAdLoadSuccessEvent;
    Subject<AdErrorEvent> OnRewardedAdLoadFailedEvent;
    Subject<AdEvent> OnRewardedAdDisplaySuccessEvent;
    Subject<AdDisplayErrorEvent> OnRewardedAdDisplayFailedEvent;
    Subject<AdEvent> OnRewardedAdClickedEvent, OnRewardedAdRevenuePaidEvent, OnRewardedAdHiddenEvent;
    Subject<AdEvent> OnRewardedAdReceiveRewardEvent;
};

/// Keeps one film ready for the whole game, from the player's consent on. A fight that stands still does not stop it.
class AdsMediationService : public IFocusable {
public:
    AdsMediationService(IRewardedAdsClient& client, AdsEvents& events, AnalyticsService& analytics,
                        AppStateHandler& app)
        : _client(client), _events(events), _analytics(analytics), _app(app) {}
    void Initialize();
    bool IsRewardedAdReadyToShow() const { return !_isShowing && _client.IsReady(); }
    bool IsShowing() const { return _isShowing; }
    /// Nothing happens unless one is ready.
    void ShowRewardedAd(const std::string& placement);
    void OnApplicationFocus(bool focus) override;

private:
    template <class E>
    void PassOn(Subject<E>& report, Subject<E>& event, const char* name);
    Task<> KeepOneReady();
    IRewardedAdsClient& _client;
    AdsEvents& _events;
    AnalyticsService& _analytics;
    AppStateHandler& _app;
    bool _hasFocus = true, _isLoading = false, _isShowing = false, _owesReward = false;
    Subject<AdEvent> _earned;  // the first reward that a film reports
    std::vector<std::function<void()>> _unheard;
    Subscriptions _subscriptions;
    Tasks _tasks;
};

/// Whether the player has bought that rewards come without films.
class AdsRepository {
public:
    explicit AdsRepository(ICommandApplier& save) : _save(save) {}
    bool GetNoAdsActive() const;
    void SetNoAdsActive(bool isActive);

private:
    ICommandApplier& _save;
};

/// Films in the hands of the player: what he watches is counted, and he learns why there was no reward.
class GameAdsService {
public:
    GameAdsService(AdsMediationService& films, AdsEvents& events, AdsRepository& repository,
                   QuestCountersEvents& quests, UsageLimitService& limits, IapPendingRewardService& sale,
                   ICommandApplier& save)
        : _films(films),
          _events(events),
          _repository(repository),
          _quests(quests),
          _limits(limits),
          _sale(sale),
          _save(save) {}
    void Initialize();
    /// The reward comes as an event of this placement: after the film, or at once for whoever needs none.
    void Watch(const std::string& placement);
    /// Not for whoever has bought that rewards come without.
    bool AreFilmsNeeded() const { return !_repository.GetNoAdsActive(); }

private:
    AdsMediationService& _films;
    AdsEvents& _events;
    AdsRepository& _repository;
    QuestCountersEvents& _quests;
    UsageLimitService& _limits;
    IapPendingRewardService& _sale;
    ICommandApplier& _save;
    bool _isRewarded = false;
    Subscriptions _subscriptions;
};
