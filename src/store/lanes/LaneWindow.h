#pragma once
#include "store/lanes/RewardLaneView.h"
#include "ui/popups/Popup.h"

class Button;
class PopupService;
struct RewardClaimPopupParameters;

/// What all windows with a lane do alike: a tap on a reward that waits takes everything, one on a closed column leads to
/// its purchase. Its cells pop from the lowest level up, then the rewards are shown, and what a paid column would add.
class LaneWindow : public Popup {
public:
    LaneWindow();
    ~LaneWindow() override;
    RewardLaneView* lane = nullptr;
    Button* claimAll = nullptr;
    Element* foot = nullptr;
    FIELDS(lane, claimAll, foot)
    NEEDS(_popups, _views)
    void Hide() override;

protected:
    /// Also another one, later.
    void ShowLane(RewardLane& shown);
    virtual PopupName Purchase() const = 0;
    /// Gives all that waits.
    virtual std::vector<RewardHandler> TakeAll() = 0;
    virtual int CountUnclaimed() const { return _lane->CountUnclaimed(); }
    /// Until nothing is sold any more. Null for what never ends.
    virtual std::function<double()> TimeLeft() const { return {}; }
    /// After each change.
    virtual void Redraw();
    void Claim();
    RewardLane* _lane = nullptr;
    PopupService* _popups = nullptr;

private:
    void Tapped(const RewardLaneView::Tap& tap);
    void OfferColumn(LaneType type);
    RewardViewService* _views = nullptr;
    std::unique_ptr<RewardClaimPopupParameters> _claimed;  // shown once all have popped
    Subscriptions _heard;
};
