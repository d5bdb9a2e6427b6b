#pragma once
#include "engine/core/Enum.h"

struct PerkData;

/// Ways to build up a ship during a run. Criticals includes speed.
ENUM(PerkKind, Weapons, Drill, Criticals, Health)

/// A perk may suit several kinds: one that strengthens drill and weapons helps either.
bool Suits(const PerkData& perk, PerkKind kind);
