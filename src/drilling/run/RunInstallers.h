#pragma once
class Container;

/// For every scene in which planets are drilled: the run driver, and the player's ship.
void InstallLevelProgression(Container& container);
void InstallSpawner(Container& container);
