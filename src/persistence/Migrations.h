#pragma once
#include "engine/core/Json.h"

/// Two to four numbers with dots. A missing one is lower than any other: 0.8 < 0.8.0.
struct AppVersion {
    std::array<int, 4> parts{-1, -1, -1, -1};
    /// Throws DataError for a text that is no version.
    static AppVersion Parse(std::string_view text);
    auto operator<=>(const AppVersion&) const = default;
};

/// What a version changed in the layout. It edits a save of the version before; what it needs and does not find, it
/// leaves alone.
struct MigrateToVersion {
    const char* version;
    void (*execute)(Json& save);
};

/// Brings the text of an older save to the present layout.
namespace MigrationExecutor {
/// Runs, in order, what is newer than the save's version, and stamps it with that of the program. With a list for them
/// a step that fails is left out; without it that is a DataError.
void Migrate(Json& save, Problems* problems = nullptr);
/// The oldest first.
std::span<const MigrateToVersion> All();
}  // namespace MigrationExecutor
