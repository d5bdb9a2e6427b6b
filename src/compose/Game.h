#pragma once

class Engine;
struct Program;

/// Registers what templates use, defines all scenes, binds the project's services, and begins with "Entry".
void SetUpGame(Engine& engine);
Program GameProgram();
