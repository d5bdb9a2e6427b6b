#pragma once
class Engine;

/// What playtests may ask of a fight: ship.health, ship.x, run.level … and its own pilot (command "pilot").
void OfferRunProbes(Engine& engine);
