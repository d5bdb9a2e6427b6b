#pragma once
#include <string>

class Engine;

/// For probes: through the loading screen, whatever is open.
void LoadScene(Engine& engine, std::string name);
/// What playtests may ask of a battle, like battle.health and battle.foes, and their command "fight SCENE LEVEL [WINGMATE…]".
void OfferBattleProbes(Engine& engine);
