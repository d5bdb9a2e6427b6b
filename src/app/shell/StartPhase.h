#pragma once

/// When a service is initialised, from first to last: `static constexpr int Order = StartPhase::Run;`. Within a phase,
/// dependencies come first.
namespace StartPhase {
enum : int {
    Context = -4,   // makes the scene's services available to popups, which may open in all later phases
    Save,           // loads the save
    ShipStats,      // upgrades, and the ship's stats that are calculated from them
    Settings,       // remote configuration, and bonuses that change how a run starts
    Features,       // all services without an `Order`
    Run,            // starts a run, after everything that takes part in it
    RunExperience,  // grants the levels that the run starts with
    Purchases,      // registers the products of the tables, and delivers paid ones that are still pending
    OwnProducts,    // features that register products themselves, in place of those in the tables
    Autosave,       // saves when the app is paused, after all others have updated the save
};
static_assert(Features == 0, "the container's default order");
}  // namespace StartPhase
