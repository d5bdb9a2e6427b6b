#pragma once

class Engine;
struct Program;

/// Makes all components and kinds of the game usable in templates and data.
void RegisterGame();
/// Registers, defines all scenes, binds the project's services, and begins with "Entry".
void SetUpGame(Engine& engine);
/// What players start.
Program GameProgram();
