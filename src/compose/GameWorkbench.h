#pragma once

class Engine;
struct Program;

/// Registers the values and commands that playtests use.
void AddGameProbes(Engine& engine);
/// Sets up the game with cheats, prepared saves and everything that playtests use.
void SetUpWorkbench(Engine& engine);
Program WorkbenchProgram();
