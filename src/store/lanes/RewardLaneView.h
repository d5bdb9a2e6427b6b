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
    FIELDS(line, reached, node, glow, separator, number, reward, lock, lit, dark, nodeDark, ink, inkDark)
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
    void Init(RewardLane& lane);
    /// Its event is over.
    void StopSelling();
    /// Whoever owns the lane decides what a tap does.
    struct Tap {
        size_t level;
        LaneType type;
    };
    Subject<Tap> OnRewardClicked;

private:
    void Redraw();
    RewardLane* _lane = nullptr;
    bool _isSelling = true;
    Subscription _changed;
};

void RegisterLanes();
