#pragma once
#include "engine/core/Stream.h"

/// The course of a fight, whatever it is about: its mode raises these, and ship, weapons, stick, camera and music
/// follow. Each scene with a fight has its own.
class FightEvents {
public:
    /// Its goal is reached, or can be reached no more: ship and weapons stop.
    Subject<> OnDecided;
    /// Whatever the player's weapons have in the air ends. A lost ship says so by itself.
    Subject<> OnCeaseFire;
    /// The lost ship lives again.
    Subject<> OnRevive;
    /// The ship was repaired.
    Subject<> OnHeal;
    /// Nothing follows but the screen that tells its end.
    Subject<> OnFinished;
};
