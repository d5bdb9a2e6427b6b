#pragma once
#include "engine/scene/Object.h"

struct AdsEvents;
class AdsRepository;
class GameAdsService;

/// Makes a button play a film. Its owner grants the reward, and decides whether there may be another one:
///
///     <button name="double" style="violet" key="GAME_OVER_DOUBLE"><RewardedAdButtonView placement="ad_…"/></button>
class RewardedAdButtonView : public Component {
public:
    std::string placement;  // no other button has the same
    FIELDS(placement)
    NEEDS(_ads, _events, _repository)
    void OnCreated() override;
    Subject<> OnRewardedAdReceiveReward;

private:
    GameAdsService* _ads = nullptr;
    AdsEvents* _events = nullptr;
    AdsRepository* _repository = nullptr;
    Subscriptions _subscriptions;
};
