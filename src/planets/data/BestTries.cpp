#include "planets/data/BestTries.h"

#include "engine/platform/Device.h"
#include "persistence/SaveCommands.h"
#include "persistence/SaveRoot.h"

namespace {
constexpr int Untouched = 1000;  // remaining health is stored in thousandths, together with the level
constexpr double RoundingError = 1e-6;
}  // namespace

std::string BestTries::KeyOf(Mode mode, int planetId) const {
    const size_t account = std::hash<std::string>()(_save.Get<SaveRoot>().GameServerID);
    return Format("BestTry.{0}.{1}.{2}", {std::to_string(account), NameOf(mode), planetId});
}

double BestTries::GetCoreLeft(Mode mode, int planetId, int level) const {
    const int64_t stored = _preferences.GetInt(KeyOf(mode, planetId), -1);
    return stored >= 0 && stored / Untouched == level ? double(stored % Untouched) / Untouched : 1;
}

bool BestTries::Report(Mode mode, int planetId, int level, double coreLeft) {
    const double before = GetCoreLeft(mode, planetId, level);
    const int left = std::clamp(int(std::ceil(coreLeft * Untouched - RoundingError)), 0, Untouched);
    if (left >= int(std::round(before * Untouched))) return false;
    _preferences.Set(KeyOf(mode, planetId), int64_t(level) * Untouched + left);
    return before < 1;
}
