#pragma once
#include "economy/quests/Quests.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Labels.h"

class RewardCardView;
class RewardViewService;

/// What can be done with a quest: go on, watch a film for it, collect, nothing more.
class CollectButtonView : public Component {
public:
    enum class State { Progress, Ready, Collected };
    Button* collectButton = nullptr;
    Element* doneMark = nullptr;
    Button* adView = nullptr;
    FIELDS(collectButton, doneMark, adView)
    void ToggleState(State state);
};

/// A row in a list of quests. Whoever shows the list fills it, and hears its buttons.
class QuestView : public Component {
public:
    RewardCardView* reward = nullptr;
    Label *description = nullptr, *progressText = nullptr;
    Bar* progress = nullptr;
    CollectButtonView* collect = nullptr;
    Element *premium = nullptr, *premiumPlus = nullptr;
    Element* adButton = nullptr;     // holds the film's button; only some quests have one
    Button* lockedButton = nullptr;  // covers the row until its pass is bought
    Element *lock = nullptr, *glow = nullptr;
    Image *frame = nullptr, *ground = nullptr;
    FIELDS(reward, description, progressText, progress, collect, premium, premiumPlus, adButton, lockedButton, lock,
           glow, frame, ground)
    /// All of a quest, and what is done of it as long as the subscription lives.
    Subscription Follow(Quest& quest, const RewardViewService& views);
    void SetReward(const RewardData& data, const RewardViewService& views);
    /// {0} of the text is the goal.
    void SetDescription(double goal, std::string_view key);
    void UpdateProgress(const TaskProgress& task);
    void ToggleState(CollectButtonView::State state);
    void SetType(int questType);
    void UpdateLockedState(bool isLocked);
    void EnableAdButton(bool isEnabled);

private:
    void Draw();
    CollectButtonView::State _state{};
    int _type = 0;
    bool _isLocked = false, _hasFilm = false;
};
void RegisterQuestViews();
