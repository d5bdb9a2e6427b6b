#pragma once
#include "engine/core/Container.h"

/// Makes ships, items, chests and artifacts rewards like any other: how they are given, and how they look on cards.
void InstallPowerRewards(Container& container);
