#pragma once
#include "economy/rewards/Milestones.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Cards.h"

class RewardCardView;
class RewardViewService;
class Ui;

/// The plate below a milestone's card, and what is written on it: warm while its gift waits.
void LightMilestone(Image& plate, Label& cost, bool isWarm);

/// One milestone on its line: the first of its rewards, and what it takes in the pill below.
class MilestoneView : public Component {
public:
    RewardCardView* reward = nullptr;
    Image* plate = nullptr;
    Label* cost = nullptr;
    std::string costKey;  // a text around the cost: "Lv {0}"
    FIELDS(reward, plate, cost, costKey)
    void SetReward(MilestoneLineReward& milestone, Subject<MilestoneLineReward*>& tapped,
                   const RewardViewService& views);
    bool IsMilestoneReward(const MilestoneLineReward& milestone) const { return _milestone == &milestone; }

private:
    const MilestoneLineReward* _milestone = nullptr;
};

/// All that a milestone holds, for whoever taps one that he has not reached yet.
class MilestoneBubble : public Component {
public:
    Element *rewards = nullptr, *arrow = nullptr;
    std::string card = "SmallRewardCard";
    FIELDS(rewards, arrow, card)
    NEEDS(_templates, _services, _tweens, _ui)
    /// Until a tap outside of it. `place`: how far along the line it points, 0 … 1.
    void Show(const MilestoneLineReward& milestone, float place, const RewardViewService& views);

private:
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Tweens* _tweens = nullptr;
    Ui* _ui = nullptr;
    Subscription _lifted;
};

/// Draws a line: its cards stand evenly, and the bar reaches each of them just when it opens.
class MilestoneLineView : public Component {
public:
    Bar* bar = nullptr;
    Element* cards = nullptr;  // where the cards stand
    Maybe<Element> pointer;    // stands at the progress, until all is reached
    Maybe<Label> progress;
    Maybe<MilestoneBubble> bubble;
    std::string card = "MilestoneView";
    float startOffset = 1;  // free places before the first one
    int pageSize = 0;       // 0: the whole line at once
    FIELDS(bar, cards, pointer, progress, bubble, card, startOffset, pageSize)
    NEEDS(_templates, _services, _tweens)
    /// Draws it now, and again with each change.
    void Initialize(MilestoneLine& line, const RewardViewService& views, Subject<MilestoneLineReward*>& tapped);
    void ShowReward(const MilestoneLineReward& milestone);
    void HideAllRewards();
    /// Where it stands. Null, with a line in the log, for one that is not in sight.
    Element* GetMilestoneViewRoot(const MilestoneLineReward& milestone) const;

private:
    void UpdateView(MilestoneLine& line, const RewardViewService& views, Subject<MilestoneLineReward*>& tapped);
    void FillTo(float reached);
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    Tweens* _tweens = nullptr;
    const RewardViewService* _rewards = nullptr;
    const MilestoneLine* _line = nullptr;
    bool _isNew = true;
    Tween _filling;
    std::vector<MilestoneView*> _views;
    Subscription _changed;
};
void RegisterMilestoneViews();
