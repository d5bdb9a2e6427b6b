#pragma once

class Engine;

/// What playtests may ask and do in Holdout.
void OfferSurvivalProbes(Engine& engine);
