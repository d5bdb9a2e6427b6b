#pragma once
#include "engine/scene/Object.h"

class GameAdsService;

/// Makes a button play a film. Its owner grants the reward, and decides whether there may be another one:
///
///     <button name="double" style="violet" key="GAME_OVER_DOUBLE"><RewardedAdButtonView placement="ad_…"/></button>
class RewardedAdButtonView : public Component {
public:
    std::string placement;  // no other button has the same
    FIELDS(placement)
    NEEDS(_services)
    void OnCreated() override;
    Subject<> OnRewardedAdReceiveReward;

private:
    Container* _services = nullptr;  // the gallery shows such buttons, but no films
    Subscriptions _subscriptions;
};
