#include "persistence/records/Economy.h"

#include "persistence/records/Kept.h"

KEPT(PlayerWalletSave)
KEPT(TimersSave)
KEPT(UsageLimitSave)
KEPT(AdsSave)
KEPT(IapSave)
KEPT(UpgradesSave)
KEPT(ConditionSave)
KEPT(QuestSave)
KEPT(ScheduleEventSave)
KEPT(GiftCardSave)
KEPT(IosSave)
KEPT(VersionConfigSave)
