#pragma once

class Container;
class Scenes;

/// The services that live as long as the program.
void InstallProject(Container& container);
/// Each scene with its services and what stands in it.
void DefineScenes(Scenes& scenes);

/// For tests: goes through all lists from their end, since their order must mean nothing.
inline bool BindsBackwards = false;
