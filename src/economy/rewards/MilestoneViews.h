#pragma once
#include "economy/rewards/Milestones.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Cards.h"

class RewardCardView;
class RewardViewService;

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
};

/// Draws a line: its cards stand evenly, and the bar reaches each of them just when it opens.
class MilestoneLineView : public Component {
public:
    Bar* bar = nullptr;
    Element* cards = nullptr;  // where the cards stand
    std::string card = "MilestoneView";
    float startOffset = 1;  // free places before the first one
    int pageSize = 0;       // 0: the whole line at once
    FIELDS(bar, cards, card, startOffset, pageSize)
    NEEDS(_templates, _services)
    /// Draws it now, and again with each change.
    void Initialize(MilestoneLine& line, const RewardViewService& views, Subject<MilestoneLineReward*>& tapped);

private:
    void UpdateView(MilestoneLine& line, const RewardViewService& views, Subject<MilestoneLineReward*>& tapped);
    Templates* _templates = nullptr;
    Container* _services = nullptr;
    std::vector<MilestoneView*> _views;
    Subscription _changed;
};
void RegisterMilestoneViews();
