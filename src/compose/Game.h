#pragma once

class Container;
class Engine;
struct Program;

/// Makes all components and kinds of the game usable in templates and data.
void RegisterGame();
/// Registers, defines all scenes, binds the project's services and these further ones, and begins with "Entry".
void SetUpGame(Engine& engine, void (*installMore)(Container&) = nullptr);
/// What players start.
Program GameProgram();
