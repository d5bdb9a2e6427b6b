#pragma once
class Engine;

/// Playtests say `boss hurt 0.4` (of its health), `boss break clawLeft`, `boss lose`, and ask boss.health, boss.seconds
/// and whether they fight: boss.
void OfferBossProbes(Engine& engine);
