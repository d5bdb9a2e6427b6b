#pragma once
#include "engine/scene/Object.h"
#include "store/lanes/RewardLane.h"

class CardList;
class Element;
class Image;
class ItemCard;
class Label;
class Plain;
class RewardCardView;
class Tweens;

/// One level of a lane: how far it is, and its three rewards.
class RewardLanesLevelView : public Component {
public:
    Plain *line = nullptr, *reached = nullptr;
    Image *node = nullptr, *glow = nullptr;
    Element* separator = nullptr;  // below the last level reached
    Label* number = nullptr;
    std::vector<RewardCardView*> reward;
    std::vector<Element*> lock;
    Colour lit, dark, nodeDark, ink, inkDark;
    std::string nodeDone;  // the picture of a node that is reached; empty: the same one, lit
    FIELDS(line, reached, node, glow, separator, number, reward, lock, lit, dark, nodeDark, ink, inkDark, nodeDone)
    NEEDS(_views)
    void Show(const RewardLane& lane, size_t index, std::function<void(LaneType)> tapped);

private:
    RewardViewService* _views = nullptr;
};

/// A whole lane. Its heads sell the columns that the player does not have.
class RewardLaneView : public Component {
public:
    CardList* levels = nullptr;
    std::vector<Element*> head;  // premium, premium plus
    FIELDS(levels, head)
    NEEDS(_tweens)
    void Init(RewardLane& lane);
    /// Its event is over.
    void StopSelling();
    /// Whoever owns the lane decides what a tap does.
    struct Tap {
        size_t level;
        LaneType type;
    };
    Subject<Tap> OnRewardClicked;
    /// What was taken is still on its way.
    bool IsPopping() const { return _isPopping; }
    /// `take` takes all that waits. What of it is in sight pops meanwhile, from the lowest level up; then comes `shown`.
    void PopWaiting(const std::function<void()>& take, std::function<void()> shown);

protected:
    // a lane may have rows of its own between and after its levels
    virtual int CountRows() const { return int(_lane->Levels().size()); }
    virtual int RowOf(size_t level) const { return int(level); }
    virtual void ShowRow(Object& card, int row);
    void ShowLevel(RewardLanesLevelView& view, size_t level);
    void Redraw();
    RewardLane* _lane = nullptr;

private:
    void SpringLocks();
    /// The levels reached since the last time, one after another.
    void LightUp();
    Tweens* _tweens = nullptr;
    bool _isSelling = true, _isPopping = false;
    bool _wasBought[2]{};
    size_t _lit = 0;  // levels
    Subscription _changed;
};

void RegisterLanes();
