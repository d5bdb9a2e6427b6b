#pragma once
class Engine;

/// What playtests may ask of a battle, like battle.health and battle.foes, and their command "fight SCENE LEVEL [WINGMATE…]".
void OfferBattleProbes(Engine& engine);
