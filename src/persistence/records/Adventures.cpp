#include "persistence/records/Adventures.h"

#include "persistence/records/Kept.h"

KEPT(PilotFightSave)
KEPT(AlienFightSave)
KEPT(BossFightSave)
KEPT(AdventureFightSave)
KEPT(ArenaFightSave)
KEPT(GroupPveFightSave)
KEPT(ExpeditionsSave)
