#pragma once

class Engine;
struct Program;

/// What playtests may ask and do.
void OfferProbes(Engine& engine);
/// The game with what developers need: prepared saves, and what playtests may ask and do.
void SetUpWorkbench(Engine& engine);
Program WorkbenchProgram();
