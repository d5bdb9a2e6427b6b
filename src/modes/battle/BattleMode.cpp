#include "modes/battle/BattleMode.h"

#include "app/config/ConfigReference.h"

BattleSettings LoadBattleSettings(const BattleMode& mode) {
    BattleSettings settings;
    ConfigAssetHelper::ReadResource(mode.settings, "", &settings, VisitorOf<BattleSettings>());
    return settings;
}
