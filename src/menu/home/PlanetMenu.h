#pragma once
#include "app/shell/Scenes.h"
#include "menu/home/PlanetWidgets.h"

class ILoadingScreenEvents;

/// Flies to the selected planet; a run that broke off there goes on.
void LaunchRun(IPlanetModeService& planets, ILoadingScreenEvents& loading,
               const char* scene = SceneNames::CampaignMode);
