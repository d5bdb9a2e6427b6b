#pragma once

class Container;

// The services of each context, as long as it lives: the program, the game from "Entry" on, a scene.

void InstallProject(Container& container);
void InstallEntry(Container& container);
void InstallMainMenu(Container& container);
void InstallCampaignMode(Container& container);

/// For tests: goes through all lists from their end, since their order must mean nothing.
inline bool BindsBackwards = false;
