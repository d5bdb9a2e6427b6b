#include "persistence/records/Power.h"

#include "persistence/records/Kept.h"

KEPT(ChestRewardsSave)
KEPT(PredefinedChestRewardsSave)
KEPT(ShipsSave)
KEPT(EquipmentSave)
KEPT(StatsProxySave)
KEPT(ArtifactSave)
