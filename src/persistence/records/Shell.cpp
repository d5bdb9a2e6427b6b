#include "persistence/records/Shell.h"

#include "persistence/records/Kept.h"

KEPT(RateUsSave)
KEPT(HapticsSave)
KEPT(SessionTrackerSave)
KEPT(GameSettingsSave)
KEPT(LocalNotificationsSave)
KEPT(TutorialSave)
KEPT(PromptSave)
KEPT(MigrationNotificationSave)
