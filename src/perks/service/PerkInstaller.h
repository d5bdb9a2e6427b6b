#pragma once
class Container;

/// For every scene with a fight in which perks work and are chosen.
void InstallPerks(Container& container);
