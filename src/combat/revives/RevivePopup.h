#pragma once
#include "app/config/ConfigReference.h"
#include "economy/conditions/FeatureUnlock.h"
#include "engine/draw/Palette.h"
#include "ui/popups/Popup.h"
#include "ui/popups/PopupService.h"

class AdsRepository;
class AnalyticsEventsSender;
class BuyWithGemsButton;
class Button;
class Image;
class ReviveService;
class ITimerService;
class Label;

/// Offers to go on after the ship has overheated, for as long as its ring lasts.
class RevivePopupView : public Popup {
public:
    Label* timerText = nullptr;
    Image* circle = nullptr;
    Button *freeReviveButton = nullptr, *gemsButton = nullptr, *rewardedAdButton = nullptr, *cancelButton = nullptr;
    Colour delayFinishingColor = Palette::Loss;  // of the ring when time runs out
    FIELDS(timerText, circle, freeReviveButton, gemsButton, rewardedAdButton, cancelButton, delayFinishingColor)
    NEEDS(_ads)
    PopupName GetPopupName() const override { return PopupName::Revive; }
    void Fill(int timeToRedeem, int gemsCost);
    void ShowWays(bool canReviveForFree, bool gemsUnlocked);
    void ShowRemaining(int64_t milliseconds, int timeToRedeem);
    BuyWithGemsButton& Payment() const;

private:
    AdsRepository* _ads = nullptr;
    Colour _calm;  // of the ring while there is time
};

/// A revive costs gems or a film once the free ones are used up. Whoever does not answer in time declines.
class RevivePopupPresenter : public PopupPresenter<RevivePopupView> {
public:
    static constexpr int TimeToRedeem = 10, GemsCost = 10;  // seconds, gems
    RevivePopupPresenter(ITimerService& timers, AnalyticsEventsSender& analytics, FeatureUnlockService& unlocks,
                         ConfigReference<GemsUnlockConfig>& gemsUnlock, ReviveService& revives, PopupService& popups)
        : _timers(timers),
          _analytics(analytics),
          _unlocks(unlocks),
          _gemsUnlock(gemsUnlock),
          _revives(revives),
          _popups(popups) {}
    void Init() override;
    void Dispose() override;

private:
    void CountDown();
    void ShowWays();
    void Revive();
    void Decline();
    ITimerService& _timers;
    AnalyticsEventsSender& _analytics;
    FeatureUnlockService& _unlocks;
    ConfigReference<GemsUnlockConfig>& _gemsUnlock;
    ReviveService& _revives;
    PopupService& _popups;
    int64_t _leftMs = TimeToRedeem * 1000;
};
void RegisterRevivePopup();
