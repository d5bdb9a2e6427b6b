#include "persistence/records/Events.h"

#include "persistence/records/Kept.h"

KEPT(LuckyDrawSave)
KEPT(DailyRewardSave)
KEPT(VoidBreakerSave)
KEPT(LuckyWheelSave)
KEPT(DailyGiftAdSave)
KEPT(DigEventSave)
KEPT(PassiveIncomeSave)
KEPT(SurvivalModeSave)
KEPT(DailyGemsSave)
