#pragma once

void InstallChestRewards(Container& container);
