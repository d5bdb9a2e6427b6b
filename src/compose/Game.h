#pragma once

class Engine;
struct Program;

/// Makes all components and kinds of the game usable in templates and data.
void RegisterGame();
/// What playtests may ask and do.
void OfferProbes(Engine& engine);
/// Registers, defines all scenes, binds the project's services, and begins with "Entry".
void SetUpGame(Engine& engine);
Program GameProgram();
