#pragma once
#include "engine/core/Stream.h"

enum class HudKey { Shop = 0, Upgrades = 1, Home = 2, Equipment = 3, Adventures = 5 };
struct BottomHudData {
    HudKey ButtonKey = HudKey::Home;
    std::string Metadata;  // a hint for the tab: the branch of the skill tree, a currency of the shop
};
/// The tabs of a menu scene: any code opens one by its key, and hears which one has opened.
class BottomHudEvents {
public:
    Subject<BottomHudData> ForceKey, OnKeyOpened;
};
